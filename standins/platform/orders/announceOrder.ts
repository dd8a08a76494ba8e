import { notify } from '../notifications/rules'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import type { Order } from './records'

/** Tells the talents of a paid order: they have yet to accept it, or agreed before. */
export function announceOrder(world: World, order: Order) {
  const [title, status] = order.talent_status
    ? ['您已被选中，请进入订单房开始服务', '已接单']
    : ['您有新的订单，请尽快接单', '待接单']
  for (const uid of order.talent_uids) notifyOfOrder(world, order, { uid, title, status })
}

/** Writes to one of those who have part in an order. */
export function notifyOfOrder(
  world: World,
  { order_no, service_id, uid: buyer }: Order,
  { uid, title, status }: { uid: number; title: string; status: string },
  signal?: object,
) {
  const { game_name, name } = serviceOf(world, service_id)
  const news = {
    uid,
    type: 'order',
    title,
    content: `${game_name} · ${name}`,
    jump_type: 'talent_order',
    jump_id: order_no,
    role: uid === buyer ? 'user' : 'talent',
    extra: { order_no, game: game_name, status },
  }
  notify(world, news, signal)
}
