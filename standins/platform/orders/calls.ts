/*
 * Answers the calls with which customers and talents list, place, accept, refuse, cancel and pay
 * orders. Handlers that change an existing order look it up, check the caller and the present
 * status, and leave the change itself to the rules and to payment. A failed check throws a Refusal
 * before the order is touched.
 */
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { announceOrder, notifyOfOrder } from './announceOrder'
import { pay } from './payment'
import { placeOrder } from './placeOrder'
import { cancelOrder, gameOrders, listPriceOf, orderAt, startService } from './rules'
import { orderOf, talentOrderOf } from './views'

export const orderCalls: Calls = {
  'GET /talent/orderList': ({ world, input, user }) => {
    const isTalent = input.text('role') === 'talent'
    // The status parameter is compared with talent_status, not with the order's own status. Orders
    // come in the sequence they were added, hence the reversal at the end.
    const rows = gameOrders(world)
      .filter(({ uid, talent_uids, status }) =>
        // Talents hear of an order once its customer has paid.
        isTalent ? talent_uids.includes(user.uid) && status !== 6 : uid === user.uid,
      )
      .filter(
        ({ talent_status }) => !input.has('status') || talent_status === input.number('status'),
      )
      .reverse()
    return input.page(rows.map((order) => talentOrderOf(world, order, user.uid)))
  },

  'GET /user/orderDetail': ({ world, input, user }) =>
    orderOf(world, orderAt(world, input), user.uid),

  'POST /talent/placeOrder': placeOrder,

  'POST /talent/acceptOrder': (call) => startService(call.world, waitingOrder(call)),
  'POST /talent/refuseOrder': (call) => {
    const order = waitingOrder(call)
    // One refusal closes the order for all of its talents.
    cancelOrder(call.world, order, 3)
    const title = '达人已拒单，支付已原路退回'
    notifyOfOrder(call.world, order, { uid: order.uid, title, status: '已拒单' })
  },

  'POST /talent/cancelOrder': ({ world, input, user }) => {
    const order = orderAt(world, input)
    // Both can be cancelled, but cancelOrder gives money back only for 1, as 6 is still unpaid.
    const isWaiting = order.status === 1 || order.status === 6
    if (order.uid !== user.uid || !isWaiting) throw new Refusal('当前订单不能取消')
    cancelOrder(world, order, 4)
  },

  /** The customer pays an order that customer service has placed. */
  'POST /talent/confirmOrder': (call) => {
    const { world, input } = call
    const order = orderAt(world, input)
    if (order.uid !== call.uid) throw new Refusal('您无权操作该订单')
    if (order.status !== 6) throw new Refusal('订单已处理')
    const { club_id } = order
    // If pay throws, the order keeps status 6 and can be paid later.
    const payment = pay(call, { price: listPriceOf(order), club_id, action: '下单' })
    // The payment has a coupon_id too, so the order's own voucher has to be assigned after it to
    // be kept.
    const coupon_id = order.coupon_id || payment.coupon_id
    Object.assign(order, payment, { coupon_id, status: 1, pay_time: beijingTime() })
    // Talents who took the customer's request agreed then.
    if (order.talent_status === 1) startService(world, order)
    announceOrder(world, order)
  },
}

/** An order that the calling talent may still accept or refuse. */
function waitingOrder({ world, input, user }: MemberCall) {
  // The first acceptance moves the status away from 1, so a second talent who accepts or refuses
  // gets the refusal.
  const order = orderAt(world, input)
  if (!order.talent_uids.includes(user.uid) || order.status !== 1) throw new Refusal('订单已处理')
  return order
}
