import { z } from 'zod'
import { checkAnswer } from '@/client/core/api/checkAnswer'
import type { ListResult, Paging } from '@/client/core/api/lists'
import { type RequestOptions, request } from '@/client/core/http/request'

const notificationItem = z.looseObject({
  id: z.number(),
  uid: z.number().optional(),
  type: z.string().optional(),
  title: z.string().optional(),
  content: z.string().optional(),
  is_read: z.number().optional(),
  created_at: z.string().optional(),
  jump_type: z.string().optional(),
  jump_id: z.string().optional(),
  role: z.string().optional(),
  extra: z.record(z.string(), z.string()).optional(),
})
export type NotificationItem = z.infer<typeof notificationItem>

const notificationList = z.looseObject({
  total: z.number().optional(),
  list: z.array(notificationItem),
})
const unreadAnswer = z.looseObject({ count: z.number().default(0) })

export async function getNotificationList(
  query: Paging,
  options?: RequestOptions,
): Promise<ListResult<NotificationItem>> {
  const answer = await request.get('/notification/list', { ...options, params: query })
  const { list, total = list.length } = checkAnswer(notificationList, answer)
  return { total, list }
}

export async function markNotificationRead(id: number, options?: RequestOptions): Promise<void> {
  await request.post('/notification/read', { id }, options)
}

export const getUnreadNotificationCount = (options?: RequestOptions): Promise<number> =>
  request
    .get('/notification/unreadCount', options)
    .then((answer) => checkAnswer(unreadAnswer, answer).count)
