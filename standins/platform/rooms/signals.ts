import { post } from '../messaging/delivery'
import type { World } from '../world'
import type { Room } from './records'

export const tellRoom = (
  world: World,
  { room_id, im_group_id }: Pick<Room, 'room_id' | 'im_group_id'>,
  event: string,
  details: object = {},
) => tellGroup(world, im_group_id, event, { room_id, ...details })

/** Rooms and halls have one kind of signal, which counts time in seconds. */
export function tellGroup(world: World, group: string, event: string, data: object) {
  const ts = Math.floor(Date.now() / 1000)
  const signal = { type: 'voice_room_update', event, data, ts, seq: ++world.lastId }
  post(world, { group, signal })
}
