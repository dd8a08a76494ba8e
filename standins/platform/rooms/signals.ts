import { post } from '../messaging/delivery'
import type { World } from '../world'
import type { Room } from './records'

/** Room signals count time in seconds. */
export function tellRoom(
  world: World,
  room: Pick<Room, 'room_id' | 'im_group_id'>,
  event: string,
  details: object = {},
) {
  const data = { room_id: room.room_id, ...details }
  const ts = Math.floor(Date.now() / 1000)
  const signal = { type: 'voice_room_update', event, data, ts, seq: ++world.lastId }
  post(world, { group: room.im_group_id, signal })
}
