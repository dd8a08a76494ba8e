/*
 * Runs the life of a talent request: a customer opens it, talents accept or dismiss it, and the
 * customer picks some of them, which turns it into a paid order. Status 0 means open, and every
 * change starts from the open requests, so one that was settled, cancelled or has expired can't be
 * changed again. No timer ends a request; expiry is written down when the open ones are next
 * looked up. Picking talents pays first, then adds the order, closes the request and starts the
 * service.
 */
import { beijingTime } from '../clock'
import { addOrder, addRequest, startService } from '../orders'
import type { TalentRequest } from '../records/orders'
import { pay } from '../wallet'
import type { World } from '../world'
import { type MemberCalls, Refusal } from './call'
import { requestOf } from './orderRecords'

export const requestCalls: MemberCalls = {
  'POST /talent/createRequest': ({ world, input, user }) => {
    // A customer can have one open request at a time. The lookup expires old ones first, so a
    // request whose time has run out does not block a new one.
    if (openRequests(world).some(({ uid }) => uid === user.uid)) {
      throw new Refusal('你还有未完成的需求单')
    }
    return createdRequest(addRequest(world, user.uid, input))
  },

  'POST /talent/selectTalents': ({ world, input, user, account }) => {
    const request = openRequest(world, input.number('request_id'))
    // Somebody else's request is refused with the words for a missing one.
    if (request.uid !== user.uid) throw new Refusal('需求单不存在')
    const talent_uids = input.ids('talent_uids')
    const { club_id, service_id, quantity, unit_price, add_price, companion_type } = request
    const price = unit_price + add_price
    // The sum covers all chosen talents: a unit price of 20 raised by 5, for 2 rounds with 3
    // talents, gives 25 × 2 × 3 = 150.
    const total_price = price * quantity * talent_uids.length
    // Payment comes before the order. If it throws, no order has been added and the request is
    // still open for another try.
    const payment = pay(world, account, { price: total_price, club_id, action: '下单' }, input)
    const order = addOrder(world, {
      uid: user.uid,
      service_id,
      talent_uids,
      quantity,
      price,
      companion_type,
      remark: request.remark,
      ...payment,
    })
    // Closing the request keeps it from being turned into a second order, since openRequest finds
    // only status 0.
    request.status = 1
    startService(world, order)
    return { order_no: order.order_no, pay_price: payment.pay_price, total_price }
  },

  'POST /talent/cancelRequest': ({ world, input, user }) => {
    const request = openRequest(world, input.number('request_id'))
    if (request.uid !== user.uid) throw new Refusal('需求单不存在')
    request.status = 2
  },

  'POST /talent/addPrice': ({ world, input }) => {
    // Raises add up: two calls with 5 leave add_price at 10. The unit price stays as it was.
    openRequest(world, input.number('request_id')).add_price += input.number('add_price')
  },

  'POST /talent/acceptRequest': ({ world, input, user }) => {
    const request = openRequest(world, input.number('request_id'))
    if (!world.talents.has(user.uid)) throw new Refusal('只有大神可以抢单')
    // Accepting twice keeps one entry and renews its time.
    request.takers.set(user.uid, beijingTime())
  },

  'POST /talent/cancelAccept': ({ world, input, user }) => {
    // Taking back an acceptance that was never given changes nothing.
    openRequest(world, input.number('request_id')).takers.delete(user.uid)
  },

  'POST /talent/dismissGrab': ({ world, input, user }) => {
    // Dismissing hides the request from this talent's grab list alone; others still see it.
    openRequest(world, input.number('request_id')).dismissed_by.add(user.uid)
  },

  'GET /talent/grabList': ({ world, user }) => {
    const talent = world.talents.get(user.uid)
    // Offers need a matching skill, so a user who is no talent gets an empty list and not a
    // refusal. Accepted requests stay in the list, marked by grab_status.
    const offered = openRequests(world).filter(
      ({ uid, service_id, dismissed_by }) =>
        uid !== user.uid &&
        !dismissed_by.has(user.uid) &&
        talent?.skills.some((skill) => skill.service_id === service_id),
    )
    return {
      total: offered.length,
      list: offered.map((request) => ({
        ...requestOf(world, request),
        grab_status: request.takers.has(user.uid) ? 1 : 0,
      })),
    }
  },

  'GET /talent/requestDetail': ({ world, input }) => {
    // Read from all requests and not through openRequest, so ended ones can still be viewed.
    const request = world.requests.get(input.number('id'))
    if (!request) throw new Refusal('需求单不存在')
    return requestOf(world, request)
  },

  'GET /talent/requestList': ({ world, input, user }) => {
    // With the role cs the list is that of a whole club, otherwise the caller's own.
    const isMine = ({ uid, club_id }: TalentRequest) =>
      input.text('role') === 'cs' ? club_id === input.number('club_id') : uid === user.uid
    // Whether a status was sent is asked with has, because 0 is a real status and would pass for
    // absent in a plain truth test.
    const found = [...world.requests.values()].filter(
      (request) =>
        isMine(request) && (!input.has('status') || request.status === input.number('status')),
    )
    return input.page(found.map((request) => requestOf(world, request)))
  },

  'GET /talent/unfinishedRequestList': ({ world, input, user }) => {
    // Without a uid, or with 0, the caller's own requests are meant.
    const uid = input.number('uid') || user.uid
    return input.page(
      openRequests(world)
        .filter((request) => request.uid === uid)
        .map((request) => requestOf(world, request)),
    )
  },
}

export const createdRequest = ({ id, expire_at, need_audio, audio_room_id }: TalentRequest) => ({
  request_id: id,
  expire_at,
  need_audio,
  audio_room_id,
})

/**
 * Expires before it filters, so each caller sees the state of this moment. The times are compared
 * as they stand, which needs one format on both sides that sorts by time. A request that ends
 * exactly now is still open.
 */
function openRequests({ requests }: World) {
  const now = beijingTime()
  for (const request of requests.values()) {
    if (request.status === 0 && request.expire_at < now) request.status = 3
  }
  return [...requests.values()].filter(({ status }) => status === 0)
}

/**
 * An unknown id and an ended request give the same refusal.
 */
export function openRequest(world: World, id: number) {
  const request = openRequests(world).find((request) => request.id === id)
  if (!request) throw new Refusal('需求单已结束')
  return request
}
