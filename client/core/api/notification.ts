import type { LocationQuery, Router } from 'vue-router'
import { z } from 'zod'
import { type RequestOptions, request } from '../http/request'
import { useUserStore } from '../stores/user'
import { checkAnswer } from './checkAnswer'
import type { ListResult, Paging } from './listResult'

/** What a notification leads to. */
export const NotificationJumpType = {
  NONE: 'none',
  ORDER: 'order',
  TALENT_ORDER: 'talent_order',
  EXAM_ORDER: 'exam_order',
  VOICE_ROOM: 'voice_room',
  GROUP_CHAT: 'group_chat',
  CLUB: 'club',
  URL: 'url',
  LOTTERY: 'lottery',
} as const

/** On which side of a talent order the notified user stands. */
export const OrderCenterRole = { USER: 'user', TALENT: 'talent' } as const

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

export type OrderCenterTab = 'my-complete' | 'my-order' | 'exam-order'

export const defaultOrderCenterTab = (hasClub: boolean): OrderCenterTab =>
  hasClub ? 'my-complete' : 'my-order'

export const resolveDefaultOrderTab = () => defaultOrderCenterTab(useUserStore().hasClub)

export interface OrderCenterLocation {
  path: '/orders'
  query: { tab?: OrderCenterTab; orderNo?: string }
}

/** Without a tab the order centre opens its default one. */
export function orderCenterLocationFor(
  jumpType?: string,
  jumpId?: string,
  role?: string,
): OrderCenterLocation {
  const tab = tabFor(jumpType, role)
  const orderNo = jumpId?.trim()
  return { path: '/orders', query: { ...(tab && { tab }), ...(orderNo && { orderNo }) } }
}

function tabFor(jumpType?: string, role?: string): OrderCenterTab | undefined {
  if (jumpType === NotificationJumpType.EXAM_ORDER) return 'exam-order'
  if (jumpType === NotificationJumpType.ORDER) return 'my-order'
  if (jumpType !== NotificationJumpType.TALENT_ORDER) return
  return role?.trim().toLowerCase() === OrderCenterRole.USER ? 'my-order' : 'my-complete'
}

/** Takes the order number out of the address once the order has been shown. */
export async function clearOrderNoQuery(
  router: Pick<Router, 'replace'>,
  query: LocationQuery,
  path: string,
): Promise<void> {
  const { orderNo, ...rest } = query
  if (typeof orderNo === 'string' && orderNo.trim()) await router.replace({ path, query: rest })
}
