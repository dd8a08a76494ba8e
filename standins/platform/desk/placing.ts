import { type Input, type MemberCall, Refusal } from '../api/call'
import { announceOrder } from '../orders/announceOrder'
import { askToConfirm } from '../orders/confirmations'
import { closeOrderRoom } from '../orders/orderRooms'
import type { Order } from '../orders/records'
import { addOrder, startService } from '../orders/rules'
import { accountOf } from '../people/rules'
import { serviceOf } from '../services/rules'
import { canPay } from '../vouchers/rules'
import type { World } from '../world'

type Unpaid = Omit<Parameters<typeof addOrder>[1], 'pay_price'>

/**
 * An order that its customer has yet to pay. Prices that were agreed on win over the usual ones; what
 * the customer added comes on top of either.
 */
export function addUnpaid(
  call: MemberCall,
  details: Unpaid,
  usualPriceOf: (uid: number) => number,
  add_price = 0,
) {
  const { world, input, uid: cs_uid } = call
  const { uid, service_id, talent_uids, coupon_id } = details
  if (coupon_id) checkVoucher(world, { uid, coupon_id, service_id })
  const agreed = amountsIn(input, 'unit_prices', 'unit_price')
  const prices = talent_uids.map((talent) =>
    coupon_id ? 0 : (agreed.get(talent) ?? usualPriceOf(talent)) + add_price,
  )
  const unpaid = { pay_price: 0, status: 6, pay_time: '' }
  const order = addOrder(world, { ...details, ...unpaid, prices, cs_uid })
  askToConfirm(world, order, input.number('room_id'))
  return { order_no: order.order_no }
}

/** A list of amounts, by the uid of the talent who gets each. */
const amountsIn = (input: Input, list: string, amount: string) =>
  new Map(input.rows(list).map((row) => [row.number('talent_uid'), row.number(amount)]))

/** Customer service gives vouchers that pay for everything. */
function checkVoucher(
  world: World,
  { uid, coupon_id, service_id }: { uid: number; coupon_id: number; service_id: number },
) {
  const { club_id } = serviceOf(world, service_id)
  const voucher = accountOf(world, uid).vouchers.find(({ id }) => id === coupon_id)
  if (!voucher || !canPay(world, voucher, { type: 1, club_id, amount: 0 })) {
    throw new Refusal('体验券不可用')
  }
}

/** Other talents serve on for what the customer has paid, and share it. */
export function handOver({ world, input }: MemberCall, order: Order, talent_uids: number[]) {
  const { uid, service_id, quantity, pay_price, pay_type, companion_type, remark } = order
  const shares = amountsIn(input, 'talent_prices', 'price')
  if (shares.size > 0 && [...shares.values()].reduce((sum, one) => sum + one, 0) !== pay_price) {
    throw new Refusal('分配金额之和须等于订单实付金额')
  }
  const prices = talent_uids.map(
    (talent) => (shares.get(talent) ?? pay_price / talent_uids.length) / quantity,
  )
  const next = addOrder(world, {
    ...{ uid, service_id, quantity, pay_price, pay_type, companion_type, remark },
    ...{ talent_uids, prices, price: prices[0] ?? 0, transfer_from: order.order_no },
  })
  const { order_no: transfer_to } = next
  Object.assign(order, { status: 7, talent_status: 4, transfer_to, pending_renewal: null })
  closeOrderRoom(world, order)
  startService(world, next)
  announceOrder(world, next)
  return { order_no: transfer_to }
}
