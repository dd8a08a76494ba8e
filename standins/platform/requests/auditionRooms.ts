/*
 * Opens a voice room for a request, and lets takers in or puts them out as they come and go. The
 * request carries the room's id in audio_room_id, by which the other two functions find it;
 * without a room they do nothing.
 */
import { addRoom, removeMember } from '../rooms/rules'
import type { World } from '../world'
import type { TalentRequest } from './records'

/** Where a customer hears the talents who took the request; nobody else gets in. */
export function openAuditionRoom(world: World, { uid, club_id }: TalentRequest) {
  const room_id = ++world.lastId
  const welcome_text = '欢迎来到试音房，先聊两句，再决定和谁一起玩。'
  const access = { roles: new Map([[uid, 1]]), admitted: new Set([uid]) }
  addRoom(world, { room_id, room_name: '试音房', club_id, max_mic: 20, welcome_text, ...access })
  return room_id
}

export function admitTaker({ rooms }: World, { audio_room_id }: TalentRequest, uid: number) {
  const room = rooms.get(audio_room_id)
  room?.roles?.set(uid, 2)
  room?.admitted.add(uid)
}

export function dismissTaker(world: World, { audio_room_id }: TalentRequest, uid: number) {
  const room = world.rooms.get(audio_room_id)
  if (!room) return
  room.roles?.delete(uid)
  room.admitted.delete(uid)
  // Role and admission go first, so that the room no longer lists the talent as admitted when the
  // removal happens.
  removeMember(world, room, uid, { reason: 'kick', is_kick: 1 })
}
