/*
 * Keeps who is in a room, who sits on its mic seats and who waits, and tells the room's group when
 * that changes. Joining passes the door check in addMember, and a seat needs membership. Leaving
 * runs through removeMember, which also gives up the seat and any part in screen shares, so that
 * these don't outlast the membership. Calls that would change nothing return before a signal is
 * sent.
 */
import { uidFromImUserId } from '@/shared/utils/imUserId'
import { Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { addGroup } from '../messaging/conversations'
import { accountOf, userOf } from '../people/rules'
import { leaveShares } from '../screen-shares/rules'
import type { World } from '../world'
import type { Room } from './records'
import { tellRoom } from './signals'

/** Makes a room with the messaging group of its public screen. */
export function addRoom(
  world: World,
  details: Pick<Room, 'room_id' | 'room_name' | 'club_id'> & Partial<Room>,
) {
  const im_group_id = `room-${details.room_id}`
  // The details are spread last, so a max_mic of 4 passed in replaces the 8, and a Map or Set
  // passed in is used itself, not copied.
  const room: Room = {
    im_group_id,
    voice_mode: 'free',
    max_mic: 8,
    password: '',
    admitted: new Set(),
    welcome_text: '欢迎来到房间，请文明发言。',
    announcement: '',
    members: new Map(),
    seatsToCome: new Map(),
    seats: [],
    queue: [],
    ...details,
  }
  world.rooms.set(room.room_id, room)
  addGroup(world, { im_group_id, name: room.room_name, avatar: '', open: true })
}

const tellOfMember = (world: World, room: Room, uid: number, event: string, details: object) => {
  const { im_user_id, nickname, avatar } = userOf(world, uid)
  const member = { uid, im_user_id, nickname, avatar, room_online_count: room.members.size }
  tellRoom(world, room, event, { ...member, ...details })
}

export function addMember(world: World, room: Room, uid: number) {
  // This comes before the membership test, so a member who is no longer in admitted is refused
  // too.
  if ((room.password || room.roles) && !room.admitted.has(uid)) {
    throw new Refusal(room.password ? '请输入房间密码' : '仅订单成员和受邀用户可以进入')
  }
  if (room.members.has(uid)) return
  room.members.set(uid, beijingTime())
  const { entrance_effect_id, vehicle_id } = accountOf(world, uid).equipped
  tellOfMember(world, room, uid, 'member_join', { entrance_effect_id, vehicle_id })
}

export function removeMember(
  world: World,
  room: Room,
  uid: number,
  why: { reason: 'leave' | 'kick' | 'offline' | 'trtc'; is_kick?: 1 },
) {
  // The member goes first, so that room_online_count in the signal no longer counts them.
  if (!room.members.delete(uid)) return
  tellOfMember(world, room, uid, 'member_leave', why)
  leaveSeat(world, room, uid)
  leaveShares(world, room.room_id, uid)
}

export function takeSeat(world: World, room: Room, uid: number) {
  if (!room.members.has(uid)) throw new Refusal('用户不在房间内')
  if (room.seats.includes(uid)) return
  // With a max_mic of 8 the ninth is refused. The queue is changed only below, so whoever is
  // refused keeps their place in it.
  if (room.seats.length >= room.max_mic) throw new Refusal('麦位已满')
  room.queue = room.queue.filter((waiting) => waiting !== uid)
  room.seats.push(uid)
  tellRoom(world, room, 'mic_update')
}

/** Of those who sit and of those who wait. */
export function leaveSeat(world: World, room: Room, uid: number) {
  if (![...room.seats, ...room.queue].includes(uid)) return
  room.seats = room.seats.filter((seated) => seated !== uid)
  room.queue = room.queue.filter((waiting) => waiting !== uid)
  tellRoom(world, room, 'mic_update')
}

export function closeRoom(world: World, roomId: number) {
  const room = world.rooms.get(roomId)
  if (!room) return
  // Must come before the room is deleted: tellOfShare looks it up in world.rooms and drops the
  // signal if it's gone.
  for (const uid of room.members.keys()) leaveShares(world, roomId, uid)
  world.rooms.delete(roomId)
  tellRoom(world, room, 'room_destroy')
}

/** Somebody's connection to the room's media broke and didn't come back. */
export function loseMember(world: World, roomId: number, im_user_id: string) {
  const uid = uidFromImUserId(im_user_id)
  const room = world.rooms.get(roomId)
  if (uid && room) removeMember(world, room, uid, { reason: 'offline' })
}
