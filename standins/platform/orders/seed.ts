import { beijingTime } from '../clock'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import { addOrder, finishOrder, startService } from './rules'

type Row = [service: number, uid: number, talent: number, state: 'new' | 'running' | 'done']

const rows: Row[] = [
  [1100, 10001, 10003, 'done'],
  [1103, 10021, 10002, 'done'],
  [1104, 10001, 10002, 'running'],
  [1102, 10022, 10002, 'new'],
  [1106, 10023, 10003, 'new'],
]

/** What has happened before the platform started, so that no screen begins empty. */
export function addOrders(world: World) {
  for (const [place, [service_id, uid, talent, state]] of rows.entries()) {
    const minutesAgo = (rows.length - place) * 55
    const { price } = serviceOf(world, service_id)
    const order = addOrder(world, {
      uid,
      service_id,
      talent_uids: [talent],
      quantity: 2,
      price,
      pay_price: price * 2,
      remark: '请带麦，谢谢～',
    })
    order.order_time = beijingTime(-minutesAgo)
    order.pay_time = order.order_time
    if (state === 'new') continue
    startService(world, order)
    order.accept_time = beijingTime(2 - minutesAgo)
    if (state === 'running') continue
    finishOrder(world, order)
    order.finish_time = beijingTime(50 - minutesAgo)
  }
}
