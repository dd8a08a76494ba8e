import { notify } from '../notifications/rules'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import type { Order } from './records'

/** Tells the talents of a paid order: they have yet to accept it, or agreed before. */
export function announceOrder(world: World, order: Order) {
  const { order_no, service_id, talent_uids, talent_status } = order
  const { game_name, name } = serviceOf(world, service_id)
  const [title, status] = talent_status
    ? ['您已被选中，请进入订单房开始服务', '已接单']
    : ['您有新的订单，请尽快接单', '待接单']
  for (const uid of talent_uids) {
    notify(world, {
      uid,
      type: 'order',
      title,
      content: `${game_name} · ${name}`,
      jump_type: 'talent_order',
      jump_id: order_no,
      role: 'talent',
      extra: { order_no, game: game_name, status },
    })
  }
}
