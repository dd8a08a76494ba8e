import { z } from 'zod'
import { digits, toCheckedList } from '@/client/core/api/checkedRows'
import type { Paging } from '@/client/core/api/lists'
import { numberOf, recordOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

const notificationItem = z.looseObject({
  id: digits,
  uid: digits.optional(),
  type: z.string().optional(),
  title: z.string().optional(),
  content: z.string().optional(),
  is_read: digits.optional(),
  created_at: z.string().optional(),
  jump_type: z.string().optional(),
  jump_id: z.string().optional(),
  role: z.string().optional(),
  extra: z.record(z.string(), z.string()).optional(),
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
    .get<{ count: number }>('/notification/unreadCount', options)
    .then((answer) => numberOf(recordOf(answer).count))
