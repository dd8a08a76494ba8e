import type { LocationQuery, Router } from 'vue-router'
import { useUserStore } from '../stores/user'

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
