/*
 * Answers the calls made while an order is being served: ending it, renewing it, negotiating a
 * refund and inviting people to its room. The handlers find their order first, and a caller or
 * state that does not fit ends the call with a Refusal. What is still open between two calls is
 * kept on the order itself, in ended_by, pending_renewal and negotiation. Changes to a running
 * order are then announced to its room through tellOrderRoom.
 */
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { post } from '../messaging/delivery'
import { userOf } from '../people/rules'
import { tellRoom } from '../rooms/signals'
import { serviceOf, unitOf } from '../services/rules'
import type { World } from '../world'
import { pay, payBack } from './payment'
import type { Order } from './records'
import { finishOrder, listPriceOf, orderAt } from './rules'
import { talentsOf } from './views'

/** What happens while an order is served. */
export const orderServiceCalls: Calls = {
  'POST /talent/endService': (call) => {
    const { world, input, user } = call
    const order = runningOrder(call)
    const role = order.uid === user.uid ? 'user' : 'talent'
    // The client must name the role that the order gives the caller. As runningOrder has already
    // turned outsiders away, whoever is not the customer is a talent.
    if (input.text('endRole') !== role) throw new Refusal('您在本单中的身份不符')
    // Asking twice is no error but adds nothing, so the length of ended_by counts different
    // people.
    if (order.ended_by.includes(user.uid)) return
    order.ended_by.push(user.uid)
    const { uid, nickname } = user
    tellOrderRoom(world, order, 'end_request', {
      uid,
      nickname,
      role,
      time: new Date().toISOString(),
    })
    // The order finishes once the customer and all its talents have asked: with two talents, the
    // third uid makes 3 > 2.
    if (order.ended_by.length > order.talent_uids.length) finishOrder(world, order)
  },

  'POST /talent/renewOrder': (call) => {
    const order = runningOrder(call, 'user')
    const quantity = call.input.quantity(0.5)
    const pay_price = renew(call, order, { quantity, amount: listPriceOf(order, quantity) })
    return { order_no: order.order_no, pay_price, quantity }
  },

  'POST /talent/confirmRenewOrder': (call) => {
    const { world, input, uid } = call
    const order = [...world.orders.values()].find(
      ({ pending_renewal }) => pending_renewal?.renewal_id === input.number('renewal_id'),
    )
    // A renewal_id that matches nothing leaves order undefined, whose uid differs from the
    // caller's, so this one check covers unknown offers, other customers' offers and orders no
    // longer in service.
    if (order?.uid !== uid || order.status !== 2 || !order.pending_renewal) {
      throw new Refusal('续单已失效')
    }
    renew(call, order, order.pending_renewal)
    // Cleared only after renew has returned: if the payment is refused, the offer stays open for
    // another try.
    order.pending_renewal = null
    // This is the order's whole quantity after the renewal, while renewOrder answers with the
    // added part alone.
    return { order_no: order.order_no, quantity: order.quantity }
  },

  'POST /talent/createNegotiation': (call) => {
    const { world, input, user } = call
    const order = runningOrder(call, 'talent')
    // Status 0 is an open negotiation, and an order has at most one. A settled one, accepted or
    // rejected, is replaced by the next.
    if (order.negotiation?.status === 0) throw new Refusal('已有待处理的协商')
    const refund_amount = input.number('refund_amount')
    const own = talentsOf(world, order).find(({ uid }) => uid === user.uid)
    const { share_amount = 0 } = own ?? {}
    // A talent can give back no more than their own share: of 100 paid for three talents that is
    // 33, so 1 to 33 is accepted. A caller without a share has the limit 0, which refuses every
    // amount.
    if (refund_amount < 1 || refund_amount > share_amount) throw new Refusal('退款金额不正确')

    const negotiation_id = ++world.lastId
    const content = input.text('content')
    order.negotiation = { id: negotiation_id, content, refund_amount, status: 0, reply: '' }
    const { uid, nickname } = user
    const offer = { negotiation_id, uid, nickname, content, refund_amount, share_amount }
    tellOrderRoom(world, order, 'negotiation_request', offer)
    return { negotiation_id }
  },

  'POST /talent/acceptNegotiation': (call) => {
    const { order, negotiation } = negotiationAt(call)
    const { id: negotiation_id, refund_amount } = negotiation
    negotiation.status = 1
    // The copy carries the refund as its pay_price, so payBack is handed the agreed part and not
    // the whole payment. The order itself is lowered on the next line, which also lowers the
    // shares that talentsOf works out from then on.
    payBack(call.world, call.account, { ...order, pay_price: refund_amount })
    order.pay_price -= refund_amount
    tellOrderRoom(call.world, order, 'negotiation_accept', { negotiation_id, refund_amount })
  },

  'POST /talent/rejectNegotiation': (call) => {
    const { order, negotiation } = negotiationAt(call)
    const reply = call.input.text('reply')
    Object.assign(negotiation, { status: 2, reply })
    const answer = { negotiation_id: negotiation.id, reply }
    tellOrderRoom(call.world, order, 'negotiation_reject', answer)
  },

  /** Whoever is invited to an order finds a card in the chat with the one who invites. */
  'POST /voice/inviteToRoom': ({ world, input, user }) => {
    const room = world.rooms.get(input.number('room_id'))
    if (!room) throw new Refusal('房间不存在或已关闭')
    const order = [...world.orders.values()].find(({ room_id }) => room_id === room.room_id)
    // A room that belongs to no order skips this check, and its guest is admitted without a card
    // in the chat.
    if (order && !roleOf(order, user.uid)) throw new Refusal('仅订单成员可邀请')
    const { uid } = userOf(world, input.number('target_uid'))
    room.admitted.add(uid)
    if (!order) return
    const signal = {
      type: 'order_room_invite',
      room_id: room.room_id,
      order_no: order.order_no,
      im_group_id: room.im_group_id,
      inviter_uid: user.uid,
      inviter_nickname: user.nickname,
      inviter_avatar: user.avatar,
      title: room.room_name,
    }
    post(world, { uid, from: user.im_user_id, signal })
  },
}

/**
 * Gives false for someone outside the order, so callers can test the result directly.
 */
const roleOf = (order: Order, uid: number) => {
  if (order.uid === uid) return 'user'
  return order.talent_uids.includes(uid) && 'talent'
}

/** An order in service to which the caller belongs, where asked as its customer or as a talent. */
function runningOrder({ world, input, uid }: MemberCall, needed?: 'user' | 'talent') {
  const order = orderAt(world, input)
  const role = roleOf(order, uid)
  if (!role || (needed && role !== needed)) throw new Refusal('您无权操作该订单')
  if (order.status !== 2) throw new Refusal('订单不在服务中')
  return order
}

/**
 * Shared by a renewal the customer asks for and one they confirm. Payment comes first, so a
 * refused one leaves the order unchanged. Then both totals grow: 2 units paid with 100, renewed by
 * 1 for 50, become 3 units and 150.
 */
function renew(
  call: MemberCall,
  order: Order,
  { quantity, amount: price }: { quantity: number; amount: number },
) {
  const { world, user } = call
  const { pay_price } = pay(call, { price, club_id: order.club_id, action: '续单' })
  order.quantity += quantity
  order.pay_price += pay_price
  const service = serviceOf(world, order.service_id)
  tellOrderRoom(world, order, 'order_renew', {
    quantity,
    price_type: service.price_type,
    unit: unitOf(service),
    amount: pay_price,
    operator_uid: user.uid,
    nickname: user.nickname,
    time: new Date().toISOString(),
  })
  return pay_price
}

function negotiationAt({ world, input, uid }: MemberCall) {
  const id = input.number('negotiation_id')
  for (const order of world.orders.values()) {
    const { negotiation } = order
    // Settled negotiations are passed over like foreign ones, so a second answer to the same offer
    // ends in the refusal below the loop, as does an unknown id.
    if (negotiation?.id !== id || negotiation.status !== 0) continue
    if (order.uid !== uid) throw new Refusal('仅下单用户可处理协商')
    return { order, negotiation }
  }
  throw new Refusal('协商已处理')
}

/**
 * An order without an open room is passed over silently; the change its caller made to the order
 * stands all the same.
 */
function tellOrderRoom(
  world: World,
  { room_id, order_no }: Order,
  event: string,
  details: object = {},
) {
  const room = world.rooms.get(room_id)
  if (room) tellRoom(world, room, event, { order_no, ...details })
}
