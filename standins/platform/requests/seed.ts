import type { World } from '../world'
import { addRequest } from './rules'

export function addRequests(world: World) {
  addRequest(world, { uid: 10022, service_id: 1101, quantity: 3, remark: '想找会报点的' })
  addRequest(world, { uid: 10023, service_id: 1108, companion_type: 2 })
}
