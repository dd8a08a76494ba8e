/*
 * Turns an order into the flat record that customer service lists, joining it with its customer,
 * its talents, its service and the staff member in `cs_uid`. Titles, amounts and status names are
 * taken from `orderOf`.
 */
import type { Order } from '../orders/records'
import { orderOf, talentsOf } from '../orders/views'
import { briefOf } from '../people/views'
import { serviceOf } from '../services/rules'
import type { World } from '../world'

/** An order as customer service sees it. */
export function csOrderOf(world: World, order: Order) {
  const { nickname, avatar, level } = briefOf(world, order.uid)
  const mobile = world.accounts.get(order.uid)?.mobile ?? ''
  const record = orderOf(world, order, order.cs_uid)
  // An order without a `pay_time` passes on that empty value in place of a pay type's name.
  // `talent_uid` repeats the first of `talent_uids` and is undefined when there is none.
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
    price: order.price,
    price_type: serviceOf(world, order.service_id).price_type,
    quantity: order.quantity,
    order_price: record.order_price,
    pay_price: record.pay_price,
    pay_type: order.pay_type,
    pay_type_name: order.pay_time && record.pay_type_name,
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
    transfer_count: transfersOf(world, order),
    transfer_to: order.transfer_to,
    pending_renewal: order.pending_renewal !== null,
  }
}

/**
 * Walks back through `transfer_from` until no such order exists. If A went to B and B to C, C
 * counts 2, B 1 and A 0.
 */
function transfersOf(world: World, { transfer_from }: Order): number {
  const before = world.orders.get(transfer_from)
  return before ? transfersOf(world, before) + 1 : 0
}
