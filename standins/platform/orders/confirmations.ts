/*
 * Asks customers to pay for an order or a renewal that customer service has prepared. Both ways
 * build a signal with signalOf and send it to the buyer along with a notice; for an order, the
 * same signal can also go to the group of a channel. The order itself stays as it is.
 */
import { post } from '../messaging/delivery'
import { serviceOf, unitOf } from '../services/rules'
import type { World } from '../world'
import { notifyOfOrder } from './announceOrder'
import type { Order } from './records'
import { listPriceOf } from './rules'

/** Asks a customer to pay an order of customer service; whoever is in its channel hears it too. */
export function askToConfirm(world: World, order: Order, channel = 0) {
  const { quantity } = order
  const signal = signalOf(world, order, 'cs_order_confirm', {
    quantity,
    amount: listPriceOf(order),
  })
  askBuyer(world, order, '客服已为您代下单，请确认并支付', signal)
  // When no room has this id, there is no group to post to and only the buyer is asked.
  const group = world.rooms.get(channel)?.im_group_id
  if (group) post(world, { group, signal })
}

export function askToRenew(world: World, order: Order) {
  const { pending_renewal } = order
  if (!pending_renewal) return
  // The id travels as an extra field of the data. The unit in the rest goes unused, because
  // signalOf takes the unit from the service.
  const { renewal_id, ...renewal } = pending_renewal
  const signal = signalOf(world, order, 'cs_order_renew_confirm', renewal, { renewal_id })
  askBuyer(world, order, '客服已为您的订单发起续单，请确认并支付', signal)
}

const askBuyer = (world: World, order: Order, title: string, signal: object) =>
  notifyOfOrder(world, order, { uid: order.uid, title, status: '待支付' }, signal)

function signalOf(
  world: World,
  order: Order,
  type: string,
  { quantity, amount }: { quantity: number; amount: number },
  more?: object,
) {
  const { order_no, uid, companion_type, club_id } = order
  const service = serviceOf(world, order.service_id)
  const data = {
    order_no,
    buyer_uid: uid,
    im_user_id: `t_${uid}`,
    body: [service.game_name, service.mode_name, service.level_name, service.name].join(' · '),
    order_price: amount,
    quantity: `${quantity}${unitOf(service)}`,
    companion_type,
    club_id,
    ...more,
  }
  // Whole seconds, rounded down: 1999 milliseconds give 1.
  const ts = Math.floor(Date.now() / 1000)
  return { type, event: type, seq: `${++world.lastId}`, ts, data }
}
