/*
 * Turns a customer's input into a paid order. The chosen skill leads to the talent and the
 * service, against which the companion type and the teammates are checked. Only then does pay take
 * the money, and the order is stored and announced after pay has returned, so a refused payment
 * leaves no order behind.
 */
import { type MemberCall, Refusal } from '../api/call'
import { companionsOf, serviceOf } from '../services/rules'
import { priceOf } from '../talents/rules'
import { sharesOrdersWith } from '../teammates/rules'
import type { World } from '../world'
import { announceOrder } from './announceOrder'
import { pay } from './payment'
import { addOrder, listPriceOf } from './rules'

/** A customer orders one talent, alone or with some of the talent's fixed teammates. */
export function placeOrder(call: MemberCall) {
  const { world, input, user } = call
  // The input names a skill by its id; the id of the service itself comes out of that skill.
  const { uid, service_id, price } = skillAt(world, input.number('service_id'))
  if (uid === user.uid) throw new Refusal('不能给自己下单')
  const service = serviceOf(world, service_id)

  const companion_type = input.number('companion_type') || 1
  const companion = companionsOf(service).find(({ id }) => id === companion_type)
  if (!companion) throw new Refusal('该服务不支持所选的陪玩类型')
  // Repeated ids count once, so one teammate can't fill two places. A companion type with a count
  // of 2 needs exactly 1 teammate.
  const mates = [...new Set(input.ids('teammate_uids'))]
  if (
    mates.length !== companion.count - 1 ||
    mates.some((mate) => !sharesOrdersWith(world, uid, mate))
  ) {
    throw new Refusal(`${companion.name}需选择 ${companion.count - 1} 位固定队友`)
  }

  const talent_uids = [uid, ...mates]
  // Prices stand in the same order as talent_uids, with the first talent's price in place of a
  // missing or zero one.
  const prices = talent_uids.map((one) => priceOf(world, one, service_id) || price)
  const quantity = input.quantity()
  const { club_id } = service
  const payment = pay(call, { price: listPriceOf({ prices, quantity }), club_id, action: '下单' })
  const remark = input.text('remark')
  const order = addOrder(world, {
    ...{ uid: user.uid, service_id, talent_uids, companion_type, quantity, price, prices, remark },
    ...payment,
  })
  announceOrder(world, order)
  return { order_no: order.order_no }
}

function skillAt({ talents }: World, id: number) {
  for (const { uid, skills } of talents.values()) {
    const skill = skills.find((skill) => skill.id === id)
    // Checked before is_show, so a paused skill is reported as paused even when hidden; one that
    // is merely hidden gets the same refusal as an unknown id.
    if (skill?.is_accept === 2) throw new Refusal('该服务已暂停接单')
    if (skill?.is_show === 1) return { uid, ...skill }
  }
  throw new Refusal('服务不存在或已下架')
}
