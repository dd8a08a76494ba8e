import { z } from 'zod'
import { digits, toCheckedList, words } from '@/client/core/api/checkedRows'
import type { Paging } from '@/client/core/api/lists'
import { numbersOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

const notificationItem = z.looseObject({
  id: digits,
  uid: digits.optional(),
  type: words.optional(),
  title: words.optional(),
  content: words.optional(),
  is_read: digits.optional(),
  created_at: words.optional(),
  jump_type: words.optional(),
  jump_id: words.optional(),
  role: words.optional(),
  extra: z.record(z.string(), words).optional(),
})
export type NotificationItem = z.infer<typeof notificationItem>

export const getNotificationList = (query: Paging, options?: RequestOptions) =>
  request
    .get('/notification/list', { ...options, params: query })
    .then(toCheckedList(notificationItem))

export async function markNotificationRead(id: number, options?: RequestOptions): Promise<void> {
  await request.post('/notification/read', { id }, options)
}

export const getUnreadNotificationCount = (options?: RequestOptions): Promise<number> =>
  request
    .get('/notification/unreadCount', options)
    .then((answer) => numbersOf(answer, 'count').count)
