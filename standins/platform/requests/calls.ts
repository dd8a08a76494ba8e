/*
 * Lets a customer, or the agent who published for them, open a request, raise its price, cancel it
 * or turn it into an order. Each change starts from ownRequest, which finds a request that is
 * still open and belongs to the caller. The rules do the work on the shared world, and the hall is
 * told of what changed. The lists and details go out through requestOf.
 */
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { tellHall } from '../hall/signals'
import { announceOrder } from '../orders/announceOrder'
import { pay } from '../orders/payment'
import { addOrder, listPriceOf, startService } from '../orders/rules'
import type { TalentRequest } from './records'
import {
  endRequest,
  openRequest,
  openRequests,
  orderFrom,
  publishRequest,
  refuseSecondRequest,
  requestAt,
  wishesIn,
} from './rules'
import { requestOf } from './views'

/** The customer's side of a request; the talents' is in the hall. */
export const requestCalls: Calls = {
  'POST /talent/createRequest': ({ world, input, uid }) => {
    refuseSecondRequest(world, uid)
    const need_audio = input.number('need_audio')
    // Only customer service names prices, and gives vouchers that pay for everything.
    return publishRequest(world, {
      ...wishesIn(input),
      unit_price: 0,
      coupon_id: 0,
      uid,
      need_audio,
    })
  },

  'POST /talent/selectTalents': (call) => {
    const { world, input } = call
    const request = ownRequest(call)
    // Checks the chosen talents before anything is paid or changed: a refusal here leaves the
    // request open for another choice.
    const details = orderFrom(world, request, input)
    // One entry for each talent, teammates included, all at the same price.
    const prices = details.talent_uids.map(() => details.price)
    const total_price = listPriceOf({ prices, quantity: details.quantity })
    const { club_id } = request
    const payment = pay(call, { price: total_price, club_id, action: '下单' })
    const order = addOrder(world, { ...details, ...payment })
    // Status 1 also keeps a transferred order from going back to its former talents.
    endRequest(world, request, 1)
    startService(world, order)
    announceOrder(world, order)
    return { order_no: order.order_no, pay_price: payment.pay_price, total_price }
  },

  'POST /talent/cancelRequest': (call) => {
    endRequest(call.world, ownRequest(call), 2)
  },

  'POST /talent/addPrice': (call) => {
    const { world, input } = call
    const request = ownRequest(call)
    if (request.coupon_id || request.paid_total_price) throw new Refusal('该需求单不支持加价')
    const amount = input.number('add_price')
    if (amount < 1 || !Number.isInteger(amount)) throw new Refusal('加价金额不正确')
    // Raises add up: 5 and then 3 make 8, and the hall gets the sum of 8 and not the last step.
    request.add_price += amount
    const { id: request_id, club_id, add_price } = request
    tellHall(world, club_id, 'add_price', { request_id, add_price })
  },

  'GET /talent/requestDetail': ({ world, input }) =>
    requestOf(world, requestAt(world, input.number('id'))),

  'GET /talent/requestList': ({ world, input, uid }) => {
    const isMine = (request: TalentRequest) =>
      input.text('role') === 'cs'
        ? request.club_id === input.number('club_id')
        : request.uid === uid
    // Asks whether a status was sent at all, since 0 is a real one: it selects the open requests.
    const found = [...world.requests.values()].filter(
      (request) =>
        isMine(request) && (!input.has('status') || request.status === input.number('status')),
    )
    return input.page(found.map((request) => requestOf(world, request)))
  },

  /** Customer service asks for a customer's own ones only. */
  'GET /talent/unfinishedRequestList': ({ world, input, uid }) => {
    const buyer = input.number('uid')
    // With a uid in the input, requests that an agent published for that customer are left out;
    // without one, the caller gets all of their own open ones.
    const found = openRequests(world).filter((request) =>
      buyer ? request.uid === buyer && !request.cs_uid : request.uid === uid,
    )
    return input.page(found.map((request) => requestOf(world, request)))
  },
}

/** An open request of the caller, who may have published it for a customer. */
function ownRequest({ world, input, uid }: MemberCall) {
  const request = openRequest(world, input)
  if (![request.uid, request.cs_uid].includes(uid)) throw new Refusal('您无权操作该需求单')
  return request
}
