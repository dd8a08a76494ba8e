import { type Calls, type MemberCall, Refusal } from '../api/call'
import { roleIn } from '../clubs/rules'
import type { Order } from '../orders/records'
import { addOrder, cancelOrder, finishOrder, gameOrders, orderAt } from '../orders/rules'
import { accountOf } from '../people/rules'
import { briefOf } from '../people/views'
import { addRequest, openRequest, orderFrom, wishesIn } from '../requests/rules'
import { createdRequest, requestOf } from '../requests/views'
import { serviceOf } from '../services/rules'
import { csOrderOf } from './views'

/** The calls of a club's customer service. */
export const deskCalls: Calls = {
  'GET /talent/csOrderList': (call) => {
    const { world, input } = call
    const clubId = ownClub(call, input.number('club_id'))
    const rows = gameOrders(world)
      .filter(({ club_id }) => club_id === clubId)
      .reverse()
      .map((order) => csOrderOf(world, order))
    const keyword = input.text('keyword')
    return input.page(
      rows.filter(({ order_no, user }) => order_no.includes(keyword) || isMeant(user, keyword)),
    )
  },

  'GET /talent/csRequestList': (call) => {
    const { world, input } = call
    const clubId = ownClub(call, input.number('club_id'))
    const rows = [...world.requests.values()]
      .filter(({ club_id }) => club_id === clubId)
      .reverse()
      .map((request) => requestOf(world, request))
    return input.page(rows.filter(({ buyer }) => isMeant(buyer, input.text('keyword'))))
  },

  'GET /talent/csSearchBuyer': ({ world, input }) => {
    const keyword = input.text('keyword')
    const list = [...world.users.keys()].map((uid) => {
      const { nickname, custom_id, avatar, level } = briefOf(world, uid)
      return { uid, nickname, custom_id, avatar, level, mobile: accountOf(world, uid).mobile }
    })
    return { list: list.filter((buyer) => isMeant(buyer, keyword)) }
  },

  'POST /talent/csPlaceOrder': placeOrder,
  'POST /talent/csPlaceOrderByCoupon': placeOrder,

  'POST /talent/csCreateRequest': (call) => {
    const { world, input, uid: cs_uid } = call
    const wishes = wishesIn(input)
    ownClub(call, serviceOf(world, wishes.service_id).club_id)
    const uid = input.number('uid')
    return createdRequest(addRequest(world, { ...wishes, uid, cs_uid }))
  },

  'POST /talent/csSelectTalents': (call) => {
    const { world, input } = call
    const request = openRequest(world, input.number('request_id'))
    ownClub(call, request.club_id)
    request.status = 1
    // The talents agreed when they took the request.
    return addUnpaid(call, { ...orderFrom(request, input.ids('talent_uids')), talent_status: 1 })
  },

  'POST /talent/csTransferOrder': (call) => {
    const { world, input } = call
    const order = ownOrder(call)
    order.status = 7
    const talent_uids = input.ids('talent_uids')
    const { uid, service_id, quantity, price, pay_price, pay_type, companion_type } = order
    if (talent_uids.length === 0) {
      const remark = input.text('remark') || order.remark
      const { id: request_id } = addRequest(world, {
        uid,
        service_id,
        quantity,
        unit_price: price,
        companion_type,
        remark,
        transfer_from_order_no: order.order_no,
        cs_uid: call.uid,
      })
      return { request_id, mode: 'request' }
    }
    const details = { uid, service_id, quantity, price, pay_price, pay_type, companion_type }
    const next = addOrder(world, { ...details, talent_uids, transfer_from: order.order_no })
    order.transfer_to = next.order_no
    return { order_no: next.order_no }
  },

  'POST /talent/csEndOrder': (call) => finishOrder(call.world, ownOrder(call)),

  'POST /talent/csCancelOrder': (call) => {
    const order = ownOrder(call)
    cancelOrder(call.world, order, 4)
    return { refunded: order.status === 5, pay_price: order.pay_price }
  },

  'POST /talent/csCancelRequest': (call) => {
    const { world, input } = call
    const request = world.requests.get(input.number('request_id'))
    if (!request) throw new Refusal('需求单不存在')
    ownClub(call, request.club_id)
    if (request.status !== 0) return { status: 'processed', transfer_reverted: false }
    request.status = 2
    const origin = world.orders.get(request.transfer_from_order_no)
    if (origin) origin.status = 2
    return { status: 'cancelled', transfer_reverted: Boolean(origin) }
  },
}

/** The customer pays when confirming, so the order only waits. */
function placeOrder(call: MemberCall) {
  const { world, input } = call
  const { service_id, quantity, companion_type, unit_price, remark } = wishesIn(input)
  const service = serviceOf(world, service_id)
  ownClub(call, service.club_id)
  return addUnpaid(call, {
    uid: input.number('uid'),
    service_id,
    talent_uids: input.ids('talent_uids'),
    quantity,
    companion_type,
    price: unit_price || service.price,
    remark,
  })
}

function addUnpaid(
  { world, uid: cs_uid }: MemberCall,
  details: Omit<Parameters<typeof addOrder>[1], 'pay_price'>,
) {
  const unpaid = { pay_price: 0, status: 6, pay_time: '' }
  const { order_no } = addOrder(world, { ...details, ...unpaid, cs_uid })
  return { order_no }
}

/** The club, when the caller belongs to its staff. */
function ownClub({ world, user }: MemberCall, clubId: number) {
  if (roleIn(world.clubs.get(clubId), user) === 3) throw new Refusal('没有客服权限')
  return clubId
}

function ownOrder(call: MemberCall): Order {
  const order = orderAt(call.world, call.input)
  ownClub(call, order.club_id)
  return order
}

const isMeant = (
  { nickname, custom_id, mobile }: { nickname: string; custom_id?: string; mobile?: string },
  keyword: string,
) => nickname.includes(keyword) || custom_id === keyword || mobile === keyword
