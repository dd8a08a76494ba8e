import { addGroup } from '../messaging/conversations'
import type { World } from '../world'
import { hallOf } from './rules'

export function addHalls(world: World) {
  for (const club of world.clubs.values()) {
    const { name, logo: avatar } = club
    addGroup(world, { im_group_id: hallOf(club), name: `${name}接单大厅`, avatar, open: true })
  }
}
