import { uidFromImUserId } from '@/shared/utils/imUserId'
import { addGroup } from '../messaging/conversations'
import { post } from '../messaging/delivery'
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

export function leaveSeat(room: Room, uid: number) {
  room.seats = room.seats.filter((seated) => seated !== uid)
  room.queue = room.queue.filter((waiting) => waiting !== uid)
}

export function removeMember(room: Room, uid: number) {
  leaveSeat(room, uid)
  room.members.delete(uid)
}

/** Somebody's connection to the room's media broke and didn't come back. */
export function loseMember(world: World, roomId: number, im_user_id: string) {
  const uid = uidFromImUserId(im_user_id)
  const room = world.rooms.get(roomId)
  if (!uid || !room?.members.has(uid)) return
  removeMember(room, uid)
  const data = { room_id: roomId, uid, im_user_id, reason: 'offline' }
  const signal = { type: 'voice_room_update', event: 'member_leave', data, ts: Date.now() }
  post(world, { group: room.im_group_id, signal })
}
