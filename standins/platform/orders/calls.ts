import { type Calls, type Input, type MemberCall, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { accountOf } from '../people/rules'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import { pay, payBack } from './payment'
import { placeOrder } from './placeOrder'
import type { Order } from './records'
import { cancelOrder, finishOrder, listPriceOf, orderAt, startService } from './rules'
import { orderOf, talentOrderOf } from './views'

export const orderCalls: Calls = {
  'GET /talent/orderList': ({ world, input, user }) => {
    const isTalent = input.text('role') === 'talent'
    const rows = [...world.orders.values()]
      .filter(({ uid, talent_uids }) =>
        isTalent ? talent_uids.includes(user.uid) : uid === user.uid,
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
  'POST /talent/refuseOrder': (call) => cancelOrder(call.world, waitingOrder(call), 3),

  'POST /talent/cancelOrder': ({ world, input, user }) => {
    const order = orderAt(world, input)
    const isWaiting = order.status === 1 || order.status === 6
    if (order.uid !== user.uid || !isWaiting) throw new Refusal('当前订单不能取消')
    cancelOrder(world, order, 4)
  },

  'POST /talent/endService': ({ world, input }) => {
    const order = runningOrder(world, input)
    order.ended_by = [...new Set([...order.ended_by, input.text('endRole')])]
    if (order.ended_by.length === 2) finishOrder(world, order)
  },

  'POST /talent/renewOrder': (call) => {
    const order = runningOrder(call.world, call.input)
    return { order_no: order.order_no, ...renew(call, order, call.input.number('quantity')) }
  },

  'POST /talent/csRenewOrder': ({ world, input }) => {
    const order = runningOrder(world, input)
    const quantity = input.number('quantity')
    const unit = serviceOf(world, order.service_id).price_type === 2 ? '小时' : '局'
    const amount = listPriceOf(order, quantity)
    order.pending_renewal = { renewal_id: ++world.lastId, quantity, amount, unit }
    return { quantity, unit }
  },

  'POST /talent/confirmRenewOrder': (call) => {
    const renewalId = call.input.number('renewal_id')
    const order = [...call.world.orders.values()].find(
      ({ pending_renewal }) => pending_renewal?.renewal_id === renewalId,
    )
    if (!order?.pending_renewal) throw new Refusal('续单已失效')
    const { quantity } = order.pending_renewal
    renew(call, order, quantity)
    order.pending_renewal = null
    return { order_no: order.order_no, quantity }
  },

  'POST /talent/createNegotiation': ({ world, input }) => {
    const order = runningOrder(world, input)
    const refund_amount = input.number('refund_amount')
    if (refund_amount <= 0 || refund_amount > order.pay_price) throw new Refusal('退款金额不正确')
    const id = ++world.lastId
    const content = input.text('content')
    order.negotiation = { id, content, refund_amount, status: 0, reply: '' }
    return { negotiation_id: id }
  },

  'POST /talent/acceptNegotiation': ({ world, input }) => {
    const { order, negotiation } = negotiationAt(world, input)
    negotiation.status = 1
    const { refund_amount: pay_price } = negotiation
    payBack(world, accountOf(world, order.uid), { ...order, pay_price })
    order.pay_price -= pay_price
  },

  'POST /talent/rejectNegotiation': ({ world, input }) => {
    const { negotiation } = negotiationAt(world, input)
    Object.assign(negotiation, { status: 2, reply: input.text('reply') })
  },

  /** The customer pays an order that customer service has placed. */
  'POST /talent/confirmOrder': (call) => {
    const { world, input } = call
    const order = orderAt(world, input)
    if (order.status !== 6) throw new Refusal('订单已处理')
    const { club_id } = order
    const payment = pay(call, { price: listPriceOf(order), club_id, action: '下单' })
    Object.assign(order, payment, { status: 1, pay_time: beijingTime() })
    // Talents who took the customer's request agreed then.
    if (order.talent_status === 1) startService(world, order)
  },
}

/** An order that the calling talent may still accept or refuse. */
function waitingOrder({ world, input, user }: MemberCall) {
  const order = orderAt(world, input)
  if (!order.talent_uids.includes(user.uid) || order.status !== 1) throw new Refusal('订单已处理')
  return order
}

function runningOrder(world: World, input: Input) {
  const order = orderAt(world, input)
  if (order.status !== 2) throw new Refusal('订单不在服务中')
  return order
}

function renew(call: MemberCall, order: Order, quantity: number) {
  const price = listPriceOf(order, quantity)
  const { pay_price } = pay(call, { price, club_id: order.club_id, action: '续单' })
  order.quantity += quantity
  order.pay_price += pay_price
  return { pay_price, quantity }
}

function negotiationAt({ orders }: World, input: Input) {
  const id = input.number('negotiation_id')
  for (const order of orders.values()) {
    const { negotiation } = order
    if (negotiation?.id === id && negotiation.status === 0) return { order, negotiation }
  }
  throw new Refusal('协商已处理')
}
