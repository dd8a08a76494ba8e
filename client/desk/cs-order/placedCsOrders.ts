import { CsOrderStatus, getCsOrderList, type PlaceCsOrderBody } from './csOrderApi'
import type { CsOrder } from './csOrderRecords'

type SentOrder = PlaceCsOrderBody & { coupon_id?: number }

/** Where an order that customer service places is listed. */
export const placedCsOrders = (clubId: number, sent: SentOrder) => ({
  async read(): Promise<CsOrder[]> {
    const query = { club_id: clubId, keyword: `${sent.uid}` }
    const { list } = await getCsOrderList(query, { silent: true })
    return list
  },
  keyOf: ({ order_no }: CsOrder) => order_no,
  isIt: (order: CsOrder) => isAsSent(order, sent),
})

function isAsSent(order: CsOrder, sent: SentOrder): boolean {
  const { unit_prices = [], quantity, coupon_id } = sent
  const total = unit_prices.reduce((sum, { unit_price }) => sum + unit_price, 0) * quantity
  // What a voucher pays for may be listed without a price.
  if (!coupon_id && order.order_price !== total) return false
  return (
    order.status === CsOrderStatus.PENDING_CONFIRM &&
    order.uid === sent.uid &&
    order.service_id === sent.service_id &&
    order.quantity === quantity &&
    `${order.talent_uids?.toSorted()}` === `${sent.talent_uids.toSorted()}`
  )
}
