/*
 * Builds the records in which orders and talent requests are sent out, one shape for each kind of
 * reader. Nothing is changed here: stored orders and requests are joined with their service, club
 * and people at the moment of the call. The talent's and customer service's views of an order both
 * start from orderOf, so titles, sums and names agree between them. Requests have a builder of
 * their own, because their talents are those who accepted and not those who were booked.
 */
import { serviceOf } from '../orders'
import type { Order, TalentRequest } from '../records/orders'
import type { World } from '../world'
import { briefOf, userOf } from './people'

/**
 * The position is the status number, so 0 reads 待支付 and 7 reads 已转单. New names may only go at the
 * end, or stored orders change their meaning.
 */
const statusNames = ['待支付', '已下单', '进行中', '已完成', '已取消', '已退款', '待确认', '已转单']
const talentStatusNames = ['待接单', '已接单', '已完成', '已拒单', '已取消']
/**
 * Position 3, 已过期, is the status that openRequests writes once the time of a request has run out.
 */
const requestStatusNames = ['待接单', '已选人', '已取消', '已过期']

/**
 * The paid sum is shared evenly and rounded down: 100 among three talents shows 33 each, and the
 * remaining 1 is given to nobody. An order without talents gives an empty list and never divides
 * by 0.
 */
const talentsOf = (world: World, order: Order) =>
  order.talent_uids.map((uid) => ({
    ...briefOf(world, uid),
    talent_uid: uid,
    talent_id: world.talents.get(uid)?.id,
    price: order.price,
    share_amount: Math.floor(order.pay_price / order.talent_uids.length),
  }))

/** An order as its page and the order centre read it. */
export function orderOf(world: World, order: Order, viewerUid: number) {
  const service = serviceOf(world, order.service_id)
  // These fields are taken out of the plain copy. uid and talent_status are put back below under
  // their own places, the latter as the status inside detail.
  const { uid, talent_uids, talent_status, user_card_id, ended_by, transfer_from, ...shown } = order
  // The partner is the other side of the chat. The customer sees the first talent, or themselves
  // while there is none; any other viewer sees the customer.
  const partner = userOf(world, uid === viewerUid ? (talent_uids[0] ?? uid) : uid)
  const club = world.clubs.get(order.club_id)
  // The stored fields come first so that the ones worked out here win. order_price is price by
  // quantity by talents: 30 for 2 rounds with 2 talents gives 120, whatever was really paid, which
  // stays in pay_price.
  return {
    ...shown,
    uid,
    order_type: 2,
    order_type_name: '陪玩订单',
    title: service.game_name,
    body: `${service.mode_name} · ${service.level_name} · ${service.name}`,
    service_name: service.name,
    companion_count: talent_uids.length,
    order_price: order.price * order.quantity * talent_uids.length,
    pay_type_name: order.pay_type === 4 ? '店存卡' : '钻石',
    status_name: statusNames[order.status],
    is_reviewed: world.reviews.some(({ order_no }) => order_no === order.order_no) ? 1 : 0,
    game_name: service.game_name,
    game_logo: service.game_icon,
    cover: service.game_icon,
    club_name: club?.name,
    chat_uid: partner.uid,
    chat_nickname: partner.nickname,
    chat_avatar: partner.avatar,
    im_user_id: partner.im_user_id,
    detail: {
      order_no: order.order_no,
      talent_uid: talent_uids[0],
      accept_time: order.accept_time || null,
      status: talent_status,
      status_name: talentStatusNames[talent_status],
      price: order.price,
      price_type: service.price_type,
      quantity: order.quantity,
      companion_type: order.companion_type,
      companion_count: talent_uids.length,
      talents: talentsOf(world, order),
      remark: order.remark,
    },
  }
}

/** A row of the order drawer, whose status is the talent's side of the order. */
export const talentOrderOf = (world: World, order: Order, viewerUid: number) => ({
  ...orderOf(world, order, viewerUid),
  status: order.talent_status,
  status_name: talentStatusNames[order.talent_status],
  order_status: order.status,
  talents: talentsOf(world, order),
})

/** An order as customer service sees it. */
export function csOrderOf(world: World, order: Order) {
  // The customer is shown under user here, and the number is added from the account, empty when
  // there is none.
  const { nickname, avatar, level } = briefOf(world, order.uid)
  const mobile = world.accounts.get(order.uid)?.mobile ?? ''
  // The viewer decides only about the chat partner, and none of the chat fields are taken over
  // below. The record serves for title, body, order_price and the two names.
  const record = orderOf(world, order, order.cs_uid)
  return {
    order_no: order.order_no,
    uid: order.uid,
    user: { uid: order.uid, nickname, avatar, level, mobile },
    talent: talentsOf(world, order).map((talent) => ({
      uid: talent.uid,
      talent_id: talent.talent_id,
      nickname: talent.nickname,
      avatar: talent.avatar,
      level: talent.level,
      level_name: talent.level_name,
      price: talent.price,
    })),
    club_id: order.club_id,
    cs_uid: order.cs_uid,
    cs_nickname: world.users.get(order.cs_uid)?.nickname ?? '',
    title: record.title,
    body: record.body,
    quantity: order.quantity,
    order_price: record.order_price,
    pay_price: order.pay_price,
    pay_type: order.pay_type,
    pay_type_name: record.pay_type_name,
    status: order.status,
    status_name: record.status_name,
    order_time: order.order_time,
    pay_time: order.pay_time,
    remark: order.remark,
    talent_uid: order.talent_uids[0],
    talent_uids: order.talent_uids,
    companion_type: order.companion_type,
    service_id: order.service_id,
    transfer_from: order.transfer_from,
    transfer_count: order.transfer_from ? 1 : 0,
    transfer_to: order.transfer_to,
    pending_renewal: order.pending_renewal,
  }
}

/** A request as its customer, the talents and customer service see it. */
export function requestOf(world: World, request: TalentRequest) {
  // takers maps a uid to the time of acceptance. JSON would write a Map as an empty object, so it
  // is taken out here and sent as the talents list.
  const { takers, dismissed_by, ...shown } = request
  // id and price are split off the service: the id would be confused with the request's, and the
  // price is kept as the fallback for a unit_price of 0.
  const { id: _, price, ...service } = serviceOf(world, request.service_id)
  const { uid, custom_id, nickname, avatar, im_user_id } = briefOf(world, request.uid)
  // The request's fields follow the service's and win where names meet. The total adds the raise
  // to each unit: (20 + 5) × 2 gives 50. It is a sum for one talent, as companion_type does not
  // enter into it.
  return {
    ...service,
    ...shown,
    request_id: request.id,
    service_name: service.name,
    club_service_id: request.service_id,
    companion_count: request.companion_type,
    price: request.unit_price || price,
    total_price: (request.unit_price + request.add_price) * request.quantity,
    status_name: requestStatusNames[request.status],
    cs_nickname: world.users.get(request.cs_uid)?.nickname ?? '',
    updated_at: request.created_at,
    buyer: { uid, custom_id, nickname, avatar },
    im_user_id,
    nickname,
    avatar,
    talents: [...takers].map(([talent_uid, accept_time]) => {
      const talent = world.talents.get(talent_uid)
      // A taker is shown with their own price for this service, and with the request's unit price
      // if they no longer have the skill.
      const skill = talent?.skills.find(({ service_id }) => service_id === request.service_id)
      return {
        ...briefOf(world, talent_uid),
        talent_uid,
        talent_id: talent?.id,
        order_count: talent?.order_count,
        good_rate: talent?.good_rate,
        price: skill?.price ?? request.unit_price,
        price_type: service.price_type,
        accept_time,
      }
    }),
  }
}
