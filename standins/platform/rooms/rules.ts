import { addGroup } from '../messaging/conversations'
import type { World } from '../world'
import type { Room } from './records'

/** Makes a room with the messaging group of its public screen. */
export function addRoom(
  world: World,
  details: Pick<Room, 'room_id' | 'room_name' | 'club_id'> & Partial<Room>,
) {
  const im_group_id = `room-${details.room_id}`
  const room: Room = {
    im_group_id,
    voice_mode: 'free',
    max_mic: 8,
    password: '',
    welcome_text: '欢迎来到房间，请文明发言。',
    announcement: '',
    members: new Map(),
    seats: [],
    queue: [],
    ...details,
  }
  world.rooms.set(room.room_id, room)
  addGroup(world, { im_group_id, name: room.room_name, avatar: '', open: true })
}
