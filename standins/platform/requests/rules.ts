/*
 * Holds the life of a request: it is added, announced to the club's hall, taken or given up by
 * talents, and ended once by choice, cancelling or expiry. Requests live in world.requests and
 * stay there after their end, so status tells the open ones from the rest. Whoever acts on one
 * fetches it with openRequest first, and orderFrom has to succeed before endRequest is called with
 * status 1.
 */
import { type Input, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { tellHall } from '../hall/signals'
import { closeRoom } from '../rooms/rules'
import { companionCountOf, serviceOf } from '../services/rules'
import { sharesOrdersWith } from '../teammates/rules'
import type { World } from '../world'
import { dismissTaker, openAuditionRoom } from './auditionRooms'
import type { TalentRequest } from './records'
import { createdRequest, requestOf } from './views'

type NewRequest = Pick<TalentRequest, 'uid' | 'service_id'> & Partial<TalentRequest>

/**
 * Builds the request from defaults that the details override. The unit price is set last, because
 * 0 there means the service's own price: createRequest sends 0 and gets that. Nothing is
 * announced, which is the part of publishRequest.
 */
export function addRequest(world: World, details: NewRequest): TalentRequest {
  const { club_id, price } = serviceOf(world, details.service_id)
  const request: TalentRequest = {
    id: ++world.lastId,
    club_id,
    companion_type: 1,
    talent_gender: 0,
    quantity: 1,
    add_price: 0,
    remark: '',
    status: 0,
    created_at: beijingTime(),
    expire_at: beijingTime(world.requestSeconds / 60),
    cs_uid: 0,
    coupon_id: 0,
    transfer_from_order_no: '',
    paid_total_price: 0,
    need_audio: 0,
    audio_room_id: 0,
    takers: new Map(),
    dismissed_by: new Set(),
    ...details,
    unit_price: details.unit_price || price,
  }
  if (request.need_audio) request.audio_room_id = openAuditionRoom(world, request)
  world.requests.set(request.id, request)
  // The request runs out on its own after 1200 seconds and 30 seconds of grace by default, that is
  // 1,230,000 ms. The timer is unreferenced, so a waiting request doesn't keep the process alive.
  setTimeout(
    () => {
      // Compares the object and not just the id, so a timer left from a world whose requests were
      // replaced touches nothing. The status check spares requests that have already ended.
      const isKnown = world.requests.get(request.id) === request
      if (isKnown && request.status === 0) endRequest(world, request, 3)
    },
    world.requestSeconds * 1000 + world.requestGraceMs,
  ).unref()
  return request
}

/** Adds a request and announces it to the club's talents. */
export function publishRequest(world: World, details: NewRequest) {
  const request = addRequest(world, details)
  tellHall(world, request.club_id, 'request', requestOf(world, request))
  return createdRequest(request)
}

/** A customer has one request at a time, whoever publishes it. */
export function refuseSecondRequest(world: World, uid: number) {
  // Looks at the customer's uid and not at cs_uid, so one agent can have requests open for several
  // customers.
  if (openRequests(world).some((request) => request.uid === uid)) {
    throw new Refusal('已有进行中的需求单')
  }
}

/**
 * The talents drop it from their lists, and its audition room closes. Answers whether an order goes
 * back to its talents, since nobody else was chosen for it.
 */
export function endRequest(world: World, request: TalentRequest, status: 1 | 2 | 3) {
  request.status = status
  tellHall(world, request.club_id, 'cancel', { request_id: request.id })
  closeRoom(world, request.audio_room_id)
  const order = world.orders.get(request.transfer_from_order_no)
  // For a request that sought other talents, cancelling (2) or expiry (3) sets the old order back
  // to status 2, in service. An ordinary request has no such order and answers false.
  if (!order || status === 1) return false
  order.status = 2
  return true
}

export function withdraw(world: World, request: TalentRequest, uid: number) {
  // Deleting answers false for somebody who hadn't taken the request, so a repeated withdrawal
  // neither kicks anyone nor signals the hall again.
  if (!request.takers.delete(uid)) return
  dismissTaker(world, request, uid)
  const { id: request_id, club_id } = request
  tellHall(world, club_id, 'cancel_accept', { request_id, talent_uid: uid })
}

/** What the publisher of a request asks for. */
export const wishesIn = (input: Input) => ({
  service_id: input.number('service_id'),
  companion_type: input.number('companion_type') || 1,
  talent_gender: input.number('talent_gender'),
  quantity: input.quantity(),
  unit_price: input.number('unit_price'),
  remark: input.text('remark'),
  coupon_id: input.number('coupon_id'),
})

/** The order that a request becomes: for talents who took it, and teammates whom they bring. */
export function orderFrom(world: World, request: TalentRequest, input: Input) {
  const takers = input.ids('talent_uids')
  if (takers.some((uid) => !request.takers.has(uid))) {
    throw new Refusal('所选大神已放弃接单，请重新选择')
  }
  // Each pair names a chosen taker and the teammate they bring. The taker has to be among the
  // chosen ones, and the two have to share orders.
  const teammates = input.rows('teammate_pairs').map((pair) => {
    const [taker, mate] = [pair.number('talent_uid'), pair.number('teammate_uid')]
    if (!takers.includes(taker) || !sharesOrdersWith(world, taker, mate)) {
      throw new Refusal('所选队友不可用，请重新选择')
    }
    return mate
  })
  // Counts a person once who is both chosen and brought along: takers 10101 and 10107 with the
  // pair 10101 and 10107 make two talents, not three.
  const talent_uids = [...new Set([...takers, ...teammates])]
  const { uid, service_id, quantity, companion_type, remark, unit_price, add_price } = request
  const count = companionCountOf(serviceOf(world, service_id), companion_type)
  if (talent_uids.length !== count) throw new Refusal(`需选择 ${count} 位陪玩`)
  const price = unit_price + add_price
  return { uid, service_id, quantity, companion_type, remark, price, talent_uids }
}

export const openRequests = ({ requests }: World) =>
  [...requests.values()].filter(({ status }) => status === 0)

export function requestAt({ requests }: World, id: number) {
  const request = requests.get(id)
  if (!request) throw new Refusal('需求单不存在', 404)
  return request
}

export function openRequest(world: World, input: Input) {
  const request = requestAt(world, input.number('request_id'))
  // Every status but 0 is refused; 2 is reported as cancelled, 1 and 3 both as ended.
  if (request.status) throw new Refusal(request.status === 2 ? '需求单已取消' : '需求单已结束')
  return request
}
