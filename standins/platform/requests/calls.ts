import { type Calls, Refusal } from '../api/call'
import { pay } from '../orders/payment'
import { addOrder, startService } from '../orders/rules'
import type { TalentRequest } from './records'
import { addRequest, openRequest, openRequests, orderFrom, wishesIn } from './rules'
import { createdRequest, requestOf } from './views'

/** The customer's side of a request; the talents' is in the hall. */
export const requestCalls: Calls = {
  'POST /talent/createRequest': ({ world, input, uid }) => {
    if (openRequests(world).some((request) => request.uid === uid)) {
      throw new Refusal('您已有进行中的需求单')
    }
    return createdRequest(addRequest(world, { uid, ...wishesIn(input) }))
  },

  'POST /talent/selectTalents': (call) => {
    const { world, input, uid } = call
    const request = openRequest(world, input.number('request_id'))
    if (request.uid !== uid) throw new Refusal('需求单不存在')
    const details = orderFrom(request, input.ids('talent_uids'))
    const total_price = details.price * details.quantity * details.talent_uids.length
    const { club_id } = request
    const payment = pay(call, { price: total_price, club_id, action: '下单' })
    const order = addOrder(world, { ...details, ...payment })
    request.status = 1
    startService(world, order)
    return { order_no: order.order_no, pay_price: payment.pay_price, total_price }
  },

  'POST /talent/cancelRequest': ({ world, input, uid }) => {
    const request = openRequest(world, input.number('request_id'))
    if (request.uid !== uid) throw new Refusal('需求单不存在')
    request.status = 2
  },

  'POST /talent/addPrice': ({ world, input }) => {
    openRequest(world, input.number('request_id')).add_price += input.number('add_price')
  },

  'GET /talent/requestDetail': ({ world, input }) => {
    const request = world.requests.get(input.number('id'))
    if (!request) throw new Refusal('需求单不存在')
    return requestOf(world, request)
  },

  'GET /talent/requestList': ({ world, input, uid }) => {
    const isMine = (request: TalentRequest) =>
      input.text('role') === 'cs'
        ? request.club_id === input.number('club_id')
        : request.uid === uid
    const found = [...world.requests.values()].filter(
      (request) =>
        isMine(request) && (!input.has('status') || request.status === input.number('status')),
    )
    return input.page(found.map((request) => requestOf(world, request)))
  },

  'GET /talent/unfinishedRequestList': ({ world, input, uid }) => {
    const buyer = input.number('uid') || uid
    return input.page(
      openRequests(world)
        .filter((request) => request.uid === buyer)
        .map((request) => requestOf(world, request)),
    )
  },
}
