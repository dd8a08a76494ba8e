import { numberOf, trimmedText } from '@/client/core/api/readers'
import { getOrderDetail, type Order } from '@/client/core/api/talentOrder'
import { isRefusedByServer } from '@/client/core/http/request'
import type { CsOrderPayload } from '@/client/desk/signals/csOrderSignals'
import { delay } from '@/shared/utils/delay'
import { isUnpaidOrder } from '../domain/orderStatus'
import { orderPricing, parsePendingRenewal } from '../domain/renewals'
import { firstAmountOf } from '../domain/totals'

/** Milliseconds before the order is asked for again when no answer came. */
const retryGap = 2000
const retries = 2

/** What is to be paid, as the server has it; nothing when the user has nothing to pay there. */
export type CsPayloadCheck = (
  sent: CsOrderPayload,
  self: { uid?: number | null; isTrusted: boolean },
) => Promise<CsOrderPayload | undefined>

export const checkCsConfirmation: CsPayloadCheck = async (sent, { uid, isTrusted }) => {
  const order = await readOwnOrder(sent.order_no, uid)
  if (!order) return
  // A record without a status proves nothing, so that only the server's own word counts.
  if (!isUnpaidOrder(order) && !(isTrusted && order.status == null)) return
  const pricing = orderPricing(order)
  return {
    ...sent,
    body: trimmedText(order.body) || sent.body,
    order_price:
      firstAmountOf(order, 'pay_price', 'total_price', 'order_price') ?? sent.order_price,
    quantity: pricing?.currentQuantity
      ? `${pricing.currentQuantity}${pricing.unitLabel}`
      : sent.quantity,
  }
}

/** The same holds for a record that says nothing of renewals; null says that none is to be paid. */
export const checkCsRenewal: CsPayloadCheck = async (sent, { uid, isTrusted }) => {
  let order = await readOwnOrder(sent.order_no, uid)
  if (isTrusted && order?.pending_renewal === null) {
    // It may have been paid on another device, or the record is a moment behind the message.
    await delay(retryGap)
    order = await readOwnOrder(sent.order_no, uid)
  }
  const renewal = parsePendingRenewal(order)
  if (!renewal) return isTrusted && order && order.pending_renewal === undefined ? sent : undefined
  const { renewalId: renewal_id, quantityText: quantity, amount: order_price } = renewal
  return { ...sent, renewal_id, quantity, order_price, body: trimmedText(order?.body) || sent.body }
}

async function readOwnOrder(orderNo: string, uid?: number | null): Promise<Order | undefined> {
  for (let retry = 0; retry <= retries; retry += 1) {
    try {
      const order = await getOrderDetail(orderNo, { silent: true })
      const owner = numberOf(order.uid) || numberOf(order.user_uid)
      return owner && uid && owner !== uid ? undefined : order
    } catch (failure) {
      if (isRefusedByServer(failure)) return
      if (retry < retries) await delay(retryGap)
    }
  }
}
