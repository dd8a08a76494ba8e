/*
 * Turns stored orders and shop purchases into the objects that the client's screens read. orderOf
 * builds the full view of an order, and the rows of the order centre and the order drawer spread
 * that view and replace a few fields. Service, people and club are looked up in the world on each
 * call, so a view shows their present state. shopOrderOf gives purchases similar outer fields.
 */
import { userOf } from '../people/rules'
import { briefOf } from '../people/views'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import type { Order, ShopOrder } from './records'
import { listPriceOf } from './rules'

/**
 * The place in the list is the status number, so 1 reads 已下单 and 6 reads 待确认. Inserting a name in
 * the middle would shift all those after it.
 */
const statusNames = ['待支付', '已下单', '进行中', '已完成', '已取消', '已退款', '待确认', '已转单']
const talentStatusNames = ['待接单', '已接单', '已完成', '已拒单', '已取消']
/**
 * Exams read the same talent_status by other names: 4 is 待俱乐部审核 here but 已取消 for an ordinary
 * order, and 5 and 6 exist only for exams.
 */
const examStatusNames = [
  ...['待接单', '考试中', '已拒单', '已取消'],
  ...['待俱乐部审核', '已完成', '未通过'],
]
const payTypeName = (payType: number) => (payType === 4 ? '店存卡' : '钻石')

/**
 * The prices run parallel to talent_uids, so both lists must keep the same order. Shares are
 * rounded down: 100 for three talents gives 33 each and leaves 1 over. createNegotiation takes
 * this share as the limit of a refund.
 */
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
  // The fields named here are kept out of shown, and everything else in the order reaches the
  // client. A new field of Order is therefore visible unless it is added to this list.
  const { uid, talent_uids, user_card_id, ended_by, transfer_from, room_since, exam, ...shown } =
    order
  // The customer sees the first talent as the partner, or themselves while no talent is set; any
  // other viewer sees the customer.
  const partner = userOf(world, uid === viewerUid ? (talent_uids[0] ?? uid) : uid)
  const club = world.clubs.get(order.club_id)
  // The stored fields come first so that those below can replace them: pay_price, for one, is left
  // out while the status is 6.
  return {
    ...shown,
    uid,
    accept_uid: order.accept_time ? talent_uids[0] : undefined,
    // 1 placed by the customer, 2 by customer service, 3 an exam.
    order_type: exam ? 3 : order.cs_uid ? 2 : 1,
    order_type_name: exam ? '陪玩考核' : '陪玩订单',
    title: exam ? `${service.game_name}陪玩考核` : service.game_name,
    body: [service.mode_name, service.level_name, ...(exam ? [] : [service.name])].join(' · '),
    service_name: service.name,
    companion_count: talent_uids.length,
    order_price: listPriceOf(order),
    pay_price: order.status === 6 ? undefined : order.pay_price,
    pay_type_name: payTypeName(order.pay_type),
    status_name: statusNames[order.status],
    game_name: service.game_name,
    game_logo: service.game_icon,
    cover: service.game_icon,
    club_name: club?.name,
    chat_uid: partner.uid,
    chat_nickname: partner.nickname,
    chat_avatar: partner.avatar,
    im_user_id: partner.im_user_id,
    detail: exam ? examOf(world, order, exam) : serviceDetailOf(world, order),
  }
}

/**
 * The status in here is the talents' side of the order, not the order's own status that stands one
 * level above.
 */
const serviceDetailOf = (world: World, order: Order) => ({
  order_no: order.order_no,
  talent_uid: order.talent_uids[0],
  accept_time: order.accept_time || null,
  status: order.talent_status,
  status_name: talentStatusNames[order.talent_status],
  price: order.price,
  price_type: serviceOf(world, order.service_id).price_type,
  quantity: order.quantity,
  companion_type: order.companion_type,
  companion_count: order.talent_uids.length,
  talents: talentsOf(world, order),
  remark: order.remark,
})

/**
 * Shown as the detail of an exam in place of the service detail. The level counts as passed only
 * once club_pass is 1, and the stored exam fields are spread last, so they win over equal names.
 */
function examOf(world: World, order: Order, exam: NonNullable<Order['exam']>) {
  const { level_name: exam_level } = serviceOf(world, order.service_id)
  return {
    order_no: order.order_no,
    accept_time: order.accept_time || null,
    status: order.talent_status,
    status_name: examStatusNames[order.talent_status],
    exam_price: order.price,
    exam_level,
    pass_level: exam.club_pass === 1 ? exam_level : undefined,
    club_name: world.clubs.get(order.club_id)?.name,
    ...exam,
  }
}

/** A row of the order centre, which learns of a new room a little later than the order's page. */
export function listedOrderOf(world: World, order: Order, viewerUid: number) {
  // With a lag of 3000, a room opened one second ago (1000 < 3000) is still listed as room_id 0,
  // while orderOf already gives the real one.
  const isKnown = Date.now() - order.room_since >= world.roomListLagMs
  return { ...orderOf(world, order, viewerUid), room_id: isKnown ? order.room_id : 0 }
}

const termOf = (days: number) => (days ? `${days} 天` : '永久')

export function shopOrderOf(world: World, order: ShopOrder) {
  // If the catalogue has no such item, its name, kind and pictures are missing from the row, but
  // the purchase is still shown.
  const item = world.catalogue.find(({ catalog_id }) => catalog_id === order.catalog_id)
  return {
    ...order,
    order_type: 4,
    order_type_name: '商城订单',
    body: item?.name,
    order_price: order.pay_price,
    pay_type_name: payTypeName(order.pay_type),
    status: 3,
    pay_time: order.order_time,
    finish_time: order.order_time,
    detail: {
      catalog_id: order.catalog_id,
      catalog_name: item?.name,
      kind: item?.kind,
      kind_name: kindNames[item?.kind ?? 'avatarFrame'],
      name: `${item?.name} · ${termOf(order.duration_days)}`,
      duration_days: order.duration_days,
      amount: order.pay_price / order.quantity,
      preview_url: item?.preview_url,
      preview_anim_url: item?.preview_anim_url,
    },
  }
}

/**
 * May stand below its reader, as shopOrderOf looks into it only when called, after the module has
 * loaded.
 */
const kindNames = {
  avatarFrame: '头像框',
  chatBubble: '聊天气泡',
  entranceEffect: '进场特效',
  vehicle: '座驾',
}

/** A row of the order drawer, whose status is the talent's side of the order once it is paid. */
export const talentOrderOf = (world: World, order: Order, viewerUid: number) => ({
  ...orderOf(world, order, viewerUid),
  ...(order.status !== 6 && {
    status: order.talent_status,
    status_name: talentStatusNames[order.talent_status],
  }),
  order_status: order.status,
  talents: talentsOf(world, order),
})
