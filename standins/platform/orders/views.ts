import { userOf } from '../people/rules'
import { briefOf } from '../people/views'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import type { Order } from './records'
import { listPriceOf } from './rules'

const statusNames = ['待支付', '已下单', '进行中', '已完成', '已取消', '已退款', '待确认', '已转单']
const talentStatusNames = ['待接单', '已接单', '已完成', '已拒单', '已取消']

export const talentsOf = (world: World, order: Order) =>
  order.talent_uids.map((uid, place) => ({
    ...briefOf(world, uid),
    talent_uid: uid,
    talent_id: world.talents.get(uid)?.id,
    price: order.prices[place],
    share_amount: Math.floor(order.pay_price / order.talent_uids.length),
  }))

/** An order as its page and the order centre read it. */
export function orderOf(world: World, order: Order, viewerUid: number) {
  const service = serviceOf(world, order.service_id)
  const { uid, talent_uids, talent_status, user_card_id, ended_by, transfer_from, ...shown } = order
  const partner = userOf(world, uid === viewerUid ? (talent_uids[0] ?? uid) : uid)
  const club = world.clubs.get(order.club_id)
  return {
    ...shown,
    uid,
    // 1 placed by the customer, 2 by customer service.
    order_type: order.cs_uid ? 2 : 1,
    order_type_name: '陪玩订单',
    title: service.game_name,
    body: `${service.mode_name} · ${service.level_name} · ${service.name}`,
    service_name: service.name,
    companion_count: talent_uids.length,
    order_price: listPriceOf(order),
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
