import { formatDiamonds } from '@/client/core/api/currency'
import { readFirstText, readNumber } from '@/client/core/api/readers'
import type { Order } from '@/client/core/api/talentOrder'
import { firstOrderDetail } from '@/client/ordering/domain/orderRecords'
import { orderQuantityText } from '@/client/ordering/domain/renewals'

/** When the service began, as the server says. */
export const orderAcceptTime = (order: Order | null): unknown =>
  firstOrderDetail(order?.detail)?.accept_time || order?.accept_time || undefined

export function orderInfoRows(
  order: Order | null,
  { orderNo, roomName }: { orderNo: string; roomName?: string },
): [label: string, value: string][] {
  const { order_no, title, order_type_name, club_name, pay_price, order_price } = order ?? {}
  const firstText = (...texts: unknown[]) => readFirstText(...texts) ?? '-'
  const quantity = orderQuantityText(order)
  const paid = readNumber(pay_price) ?? readNumber(order_price)
  const acceptTime = orderAcceptTime(order)
  return [
    ['订单号', firstText(order_no, orderNo)],
    ['服务内容', firstText(title, order_type_name, roomName)],
    ['俱乐部', firstText(club_name)],
    ...(quantity ? [['服务数量', quantity] satisfies [string, string]] : []),
    ['实际支付', paid === undefined ? '-' : formatDiamonds(paid)],
    ...(acceptTime ? [['接单时间', String(acceptTime)] satisfies [string, string]] : []),
  ]
}
