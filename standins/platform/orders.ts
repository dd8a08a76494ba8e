/*
 * Takes orders from payment to their end and keeps requests for talents. An order is stored with
 * status 1, gets a room and status 2 when service starts, and ends with 3 when the talents are
 * paid, or with 5 or 4 when it is cancelled. Orders are changed in place, so whoever holds one
 * sees the new state. Callers decide whether a step is due: finishOrder, for one, pays each time
 * it is called.
 */
import { type Input, Refusal } from './api/call'
import { beijingTime } from './clock'
import type { Order, TalentRequest } from './records/orders'
import { addRoom } from './rooms'
import { book, payBack } from './wallet'
import type { World } from './world'

type NewOrder = Pick<
  Order,
  'uid' | 'service_id' | 'talent_uids' | 'quantity' | 'price' | 'pay_price'
> &
  Partial<Order>

/** An order that is paid and waits for its talents. */
export function addOrder(world: World, details: NewOrder): Order {
  // These defaults describe a paid order, and details may replace any of them. An unknown service
  // makes serviceOf throw before the order is stored.
  const order: Order = {
    order_no: `LM${Date.now()}${++world.lastId}`,
    club_id: serviceOf(world, details.service_id).club_id,
    companion_type: 1,
    pay_type: 3,
    user_card_id: 0,
    status: 1,
    talent_status: 0,
    remark: '',
    cs_uid: 0,
    order_time: beijingTime(),
    pay_time: beijingTime(),
    accept_time: '',
    finish_time: '',
    room_id: 0,
    ended_by: [],
    transfer_from: '',
    transfer_to: '',
    pending_renewal: null,
    negotiation: null,
    ...details,
  }
  world.orders.set(order.order_no, order)
  return order
}

/** The talents have agreed: the service begins in a room of its own. */
export function startService(world: World, order: Order) {
  // Drawn from the counter that also numbers orders and requests.
  const room_id = ++world.lastId
  addRoom(world, { room_id, room_name: `订单房 ${room_id}`, club_id: order.club_id })
  Object.assign(order, { status: 2, talent_status: 1, accept_time: beijingTime(), room_id })
}

export function finishOrder(world: World, order: Order) {
  Object.assign(order, { status: 3, talent_status: 2, finish_time: beijingTime() })
  // Rounded down, so that the shares never exceed what was paid: 100 diamonds among 3 talents make
  // 33 each, and 1 goes to nobody.
  const share = Math.floor(order.pay_price / order.talent_uids.length)
  for (const uid of order.talent_uids) {
    const account = world.accounts.get(uid)
    const talent = world.talents.get(uid)
    if (account) book(account, 'ml', share, '订单结算', serviceOf(world, order.service_id).name)
    if (talent) talent.order_count++
  }
}

/** Gives the money back and closes the order. */
export function cancelOrder(world: World, order: Order, talent_status: number) {
  const account = world.accounts.get(order.uid)
  // Must be read before the status is overwritten. Status 6 means that nothing was paid, so such
  // an order ends as 4 without a refund; the others end as 5.
  const isPaid = order.status !== 6
  if (account && isPaid) payBack(world, account, order)
  Object.assign(order, { status: isPaid ? 5 : 4, talent_status, finish_time: beijingTime() })
}

export function addRequest(world: World, uid: number, input: Input): TalentRequest {
  const service = serviceOf(world, input.number('service_id'))
  // A 0 for the companion type or the quantity becomes 1, and a 0 for the unit price becomes the
  // price of the service.
  const request: TalentRequest = {
    id: ++world.lastId,
    uid,
    club_id: service.club_id,
    service_id: service.id,
    companion_type: input.number('companion_type') || 1,
    talent_gender: input.number('talent_gender'),
    quantity: input.number('quantity') || 1,
    add_price: 0,
    unit_price: input.number('unit_price') || service.price,
    remark: input.text('remark'),
    status: 0,
    created_at: beijingTime(),
    expire_at: beijingTime(30),
    cs_uid: 0,
    coupon_id: input.number('coupon_id'),
    transfer_from_order_no: '',
    need_audio: input.number('need_audio'),
    audio_room_id: 0,
    takers: new Map(),
    dismissed_by: new Set(),
  }
  // The audition room opens together with the request; without one, audio_room_id stays 0.
  if (request.need_audio) {
    request.audio_room_id = ++world.lastId
    addRoom(world, {
      room_id: request.audio_room_id,
      room_name: '试音房',
      club_id: service.club_id,
    })
  }
  world.requests.set(request.id, request)
  return request
}

/**
 * Throws instead of returning undefined, so callers can use the result without a check.
 */
export function serviceOf({ services }: World, id: number) {
  const service = services.get(id)
  if (!service) throw new Refusal('服务不存在或已下架')
  return service
}
