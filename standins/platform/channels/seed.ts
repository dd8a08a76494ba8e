import { addRoom } from '../rooms/rules'
import type { World } from '../world'

const rows: [group: string, names: string[]][] = [
  ['大厅', ['接待大厅', '点单处']],
  ['开黑房', ['开黑一号', '开黑二号', '双排小屋']],
  ['贵宾间', ['星港包间']],
]

export function addChannels(world: World) {
  for (const { id: club_id } of world.clubs.values()) {
    let number = club_id * 100
    for (const [groupPlace, [name, names]] of rows.entries()) {
      const is_private = groupPlace === 2 ? 1 : 0
      const channels = names.map((room_name, place) => {
        const room_id = ++number
        addRoom(world, { room_id, room_name, club_id, password: is_private ? '8888' : '' })
        return {
          id: room_id,
          name: room_name,
          type: groupPlace === 0 ? 1 : 2,
          is_private,
          is_default: room_id === club_id * 100 + 1 ? 1 : 0,
          max_count: groupPlace === 0 ? 500 : 20,
          sort: place,
          room_id,
        }
      })
      world.channelGroups.push({
        id: club_id * 10 + groupPlace,
        club_id,
        name,
        sort: groupPlace,
        channels,
      })
    }
  }
}
