import { readFirstText, readText } from '@/client/core/api/readers'
import { CsOrderStatus } from '@/client/desk/cs-order/csOrderApi'
import { detailStatusOf, firstOrderDetail } from '@/client/ordering/domain/orderRecords'
import {
  isRefundedOrder,
  isUnpaidOrder,
  type OrderListKind,
  orderStatusText,
} from '@/client/ordering/domain/orderStatus'
import { orderRowChatTarget } from './chatTargets'
import { formatOrderTime } from './orderTimes'
import type { OrderRecord } from './schema'

/** The first text that says something. */
export const firstText = (...texts: unknown[]): string => readFirstText(...texts) ?? '—'

/** The first amount that was sent, as it was sent: 0 is one. */
export const firstAmount = (...amounts: unknown[]): string =>
  `${amounts.find((amount) => amount !== undefined && amount !== null) ?? 0}`

/** What was paid, else what is to be: until it's paid, an order may come with 0 as paid. */
export const payment = (order: OrderRecord, ...others: unknown[]): string =>
  firstAmount(isUnpaidOrder(order) ? undefined : order.pay_price, order.order_price, ...others)

const positive = (value = 0) => (value > 0 ? value : undefined)

/** What rows of every kind take from their order alike. */
export const orderFields = (order: OrderRecord) => ({
  orderNo: order.order_no ?? '',
  createTime: formatOrderTime(order.order_time),
  clubId: positive(order.club_id),
  orderBody: readText(order.body),
})

/** The same for what somebody serves: games and exams. */
export function servedOrderFields(order: OrderRecord, listKind: OrderListKind) {
  const detail = firstOrderDetail(order.detail)
  return {
    ...orderFields(order),
    listKind,
    detailStatus: detailStatusOf(detail),
    statusText: orderStatusText(order, detail, listKind),
    completeTime: formatOrderTime(order.finish_time),
    roomId: positive(order.room_id) ?? 0,
    chatPayload: orderRowChatTarget(order, listKind),
    reviewed: order.is_reviewed === 1,
    refunded: isRefundedOrder(order),
    unpaid: isUnpaidOrder(order),
    transferred: order.status === CsOrderStatus.TRANSFERRED,
  }
}
