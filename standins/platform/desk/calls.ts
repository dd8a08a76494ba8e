/*
 * Answers the calls with which a club's staff act for its customers: finding orders, requests and
 * buyers, placing orders, and moving, renewing or ending them. A call on an existing order goes
 * through `ownOrder`, which checks club and status before anything changes; calls on requests and
 * services check the club with `ownClub`. An order in service is either handed straight to named
 * talents or published again as a request, which csSelectTalents later turns into an order.
 */
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { roleIn } from '../clubs/rules'
import { askToRenew } from '../orders/confirmations'
import { closeOrderRoom } from '../orders/orderRooms'
import type { Order } from '../orders/records'
import { cancelOrder, finishOrder, gameOrders, listPriceOf, orderAt } from '../orders/rules'
import { accountOf, userOf } from '../people/rules'
import { briefOf } from '../people/views'
import {
  endRequest,
  openRequest,
  openRequests,
  orderFrom,
  publishRequest,
  refuseSecondRequest,
  requestAt,
  wishesIn,
} from '../requests/rules'
import { requestOf } from '../requests/views'
import { serviceOf, unitOf } from '../services/rules'
import { priceOf } from '../talents/rules'
import type { World } from '../world'
import { addUnpaid, handOver } from './placing'
import { csOrderOf } from './views'

/** The calls of a club's customer service. */
export const deskCalls: Calls = {
  'GET /talent/csOrderList': (call) => {
    const { world, input } = call
    const clubId = ownClub(call, input.number('club_id'))
    const keyword = input.text('keyword')
    // `reverse` works in place, but on the array that `filter` has just made, so the list from
    // `gameOrders` keeps its order.
    const orders = gameOrders(world)
      .filter(({ club_id, status }) => club_id === clubId && (status === 2 || status === 6))
      .filter(({ uid, order_no }) => order_no.includes(keyword) || isMeant(world, uid, keyword))
      .reverse()
    const { total, list } = input.page(orders)
    // Views are built after paging, so the joins in `csOrderOf` run for one page and not for the
    // whole result.
    return { total, list: list.map((order) => csOrderOf(world, order)) }
  },

  'GET /talent/csRequestList': (call) => {
    const { world, input } = call
    const clubId = ownClub(call, input.number('club_id'))
    const keyword = input.text('keyword')
    const requests = openRequests(world)
      .filter(({ club_id }) => club_id === clubId)
      .filter(
        ({ uid, transfer_from_order_no: origin }) =>
          origin.includes(keyword) || isMeant(world, uid, keyword),
      )
      .reverse()
    const { total, list } = input.page(requests)
    return { total, list: list.map((request) => requestOf(world, request)) }
  },

  'GET /talent/csSearchBuyer': ({ world, input }) => {
    const keyword = input.text('keyword')
    const found = [...world.users.keys()].filter((uid) => isMeant(world, uid, keyword))
    const list = found.map((uid) => {
      const { nickname, custom_id, avatar, level } = briefOf(world, uid)
      return { uid, nickname, custom_id, avatar, level, mobile: accountOf(world, uid).mobile }
    })
    return { list }
  },

  'POST /talent/csPlaceOrder': placeOrder,
  'POST /talent/csPlaceOrderByCoupon': placeOrder,

  'POST /talent/csCreateRequest': (call) => {
    const { world, input, uid: cs_uid } = call
    const wishes = wishesIn(input)
    // The club follows from the chosen service, so the caller has no say in which club is checked.
    ownClub(call, serviceOf(world, wishes.service_id).club_id)
    const uid = input.number('uid')
    refuseSecondRequest(world, uid)
    return publishRequest(world, { ...wishes, uid, cs_uid })
  },

  'POST /talent/csSelectTalents': (call) => {
    const { world, input } = call
    const request = openRequest(world, input)
    ownClub(call, request.club_id)
    const { coupon_id, service_id, unit_price, add_price, transfer_from_order_no } = request
    const details = orderFrom(world, request, input)
    const origin = world.orders.get(transfer_from_order_no)
    // A request that came from a transfer has been paid already, so its order is handed over; any
    // other becomes an unpaid order. There a talent's own price of 0 falls back to the request's:
    // with `unit_price` 30 and `add_price` 5, and neither coupon nor agreed price, the talent gets
    // 35.
    const answer = origin
      ? handOver(call, origin, details.talent_uids)
      : // The talents agreed when they took the request.
        addUnpaid(
          call,
          { ...details, coupon_id, talent_status: 1 },
          (uid) => priceOf(world, uid, service_id) || unit_price,
          add_price,
        )
    // Comes last, so that a refusal while the order is being made leaves the request open for
    // another try.
    endRequest(world, request, 1)
    return answer
  },

  'POST /talent/csTransferOrder': (call) => {
    const { world, input } = call
    const order = ownOrder(call)
    // `ownOrder` also lets 1 and 6 pass; a transfer needs 2.
    if (order.status !== 2) throw new Refusal('订单不在服务中')
    const talent_uids = input.ids('talent_uids')
    if (talent_uids.length > 0) return handOver(call, order, talent_uids)
    const { uid, service_id, quantity, price, companion_type, pay_price } = order
    const { request_id } = publishRequest(world, {
      ...{ uid, service_id, quantity, companion_type, unit_price: price },
      remark: input.text('remark') || order.remark,
      paid_total_price: pay_price,
      transfer_from_order_no: order.order_no,
      cs_uid: call.uid,
    })
    // Set after publishing, so a refusal there leaves the order as it was. With 7 the order no
    // longer passes `ownOrder`, which keeps it from being transferred or cancelled again.
    order.status = 7
    return { request_id, mode: 'request' }
  },

  'POST /talent/csRenewOrder': (call) => {
    const { world, input } = call
    const order = ownOrder(call)
    if (order.status !== 2) throw new Refusal('订单不在服务中')
    if (order.pending_renewal) throw new Refusal('已有待支付的续单')
    const quantity = input.quantity(0.5)
    const unit = unitOf(serviceOf(world, order.service_id))
    const amount = listPriceOf(order, quantity)
    // Stored before `askToRenew`, which is passed the order but not the renewal. While it stands,
    // the check above refuses a second one.
    order.pending_renewal = { renewal_id: ++world.lastId, quantity, amount, unit }
    askToRenew(world, order)
    return { quantity, unit }
  },

  'POST /talent/csEndOrder': (call) => finishOrder(call.world, ownOrder(call)),

  'POST /talent/csCancelOrder': (call) => {
    const order = ownOrder(call)
    cancelOrder(call.world, order, 4)
    closeOrderRoom(call.world, order)
    // Read after `cancelOrder`, since the outcome shows in the status it leaves behind.
    return { refunded: order.status === 5, pay_price: order.pay_price }
  },

  'POST /talent/csCancelRequest': (call) => {
    const { world, input } = call
    const request = requestAt(world, input.number('request_id'))
    ownClub(call, request.club_id)
    // A request that is no longer open gets an answer instead of a refusal, so cancelling twice
    // does no harm.
    if (request.status !== 0) return { status: 'processed', transfer_reverted: false }
    return { status: 'cancelled', transfer_reverted: endRequest(world, request, 2) }
  },
}

/** The customer pays when confirming, so the order only waits. */
function placeOrder(call: MemberCall) {
  const { world, input } = call
  // `talent_gender` is taken out only to keep it from being spread into the order's details.
  const { unit_price, talent_gender, ...wishes } = wishesIn(input)
  const { club_id, price } = serviceOf(world, wishes.service_id)
  ownClub(call, club_id)
  const [uid, talent_uids] = [input.number('uid'), input.ids('talent_uids')]
  // The first price that isn't 0 wins: the one asked for, then the talent's own, then the
  // service's. With 0, 0 and 20 a talent gets 20.
  return addUnpaid(
    call,
    { ...wishes, uid, talent_uids, price: unit_price || price },
    (talent) => unit_price || priceOf(world, talent, wishes.service_id) || price,
  )
}

/** The club, when the caller belongs to its staff. */
function ownClub({ world, user }: MemberCall, clubId: number) {
  // Role 3 is the one refused. The id is returned so that callers can check and use it in one
  // expression.
  if (roleIn(world.clubs.get(clubId), user) === 3) throw new Refusal('没有客服权限')
  return clubId
}

/** An order that isn't over: nobody is paid, or paid back, twice. */
function ownOrder(call: MemberCall): Order {
  const order = orderAt(call.world, call.input)
  // Checked before the status, so staff of another club learn nothing about how the order stands.
  ownClub(call, order.club_id)
  if (![1, 2, 6].includes(order.status)) throw new Refusal('订单已处理')
  return order
}

/**
 * A nickname matches in part, the numbers only in full: "12" finds "Star12" but not uid 123.
 */
function isMeant(world: World, uid: number, keyword: string): boolean {
  const { nickname, custom_id } = userOf(world, uid)
  const numbers = [String(uid), custom_id, accountOf(world, uid).mobile]
  return nickname.includes(keyword) || numbers.includes(keyword)
}
