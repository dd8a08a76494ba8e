/*
 * Runs the voice rooms: entering and leaving, the seats at the microphones, the queue for them,
 * and who is let in. Every call finds its room with roomAt and changes that shared object, mostly
 * through the rules. Calls about seats mostly answer with micState, built after the change, so the
 * caller sees its result at once. Other members learn of a new queue entry or mode through
 * tellRoom.
 */
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { appearanceOf } from '../appearance/views'
import { roleIn } from '../clubs/rules'
import { issueUserSig, messagingAppId } from '../credentials'
import { accountOf, userOf } from '../people/rules'
import { briefOf } from '../people/views'
import type { World } from '../world'
import type { Room } from './records'
import { addMember, leaveSeat, removeMember, takeSeat } from './rules'
import { tellRoom } from './signals'

export const roomCalls: Calls = {
  'GET /voice/roomInfo': (call) => {
    const { room_id, room_name, voice_mode, max_mic, welcome_text, announcement } = roomAt(call)
    return {
      ...entryOf(call),
      room_id,
      room_name,
      voice_mode,
      max_mic,
      welcome_text,
      announcement,
      screen_share_permissions: { can_screen_share: call.account.may_share_screen },
    }
  },

  'GET /voice/memberList': (call) => {
    const room = roomAt(call)
    // The map keeps the order in which members were added, and so does the list.
    return [...room.members].map(([uid, join_time]) => ({
      ...memberOf(call.world, room, uid),
      join_time,
      is_on_mic: room.seats.includes(uid) ? 1 : 0,
    }))
  },

  'POST /voice/verifyPassword': (call) => {
    const { password, admitted } = roomAt(call)
    if (password !== call.input.text('password')) throw new Refusal('房间密码错误')
    // The admission is kept on the room, in the same set that pullUser fills for somebody invited.
    admitted.add(call.uid)
  },

  'POST /voice/joinRoom': (call) => {
    const { world, uid } = call
    const room = roomAt(call)
    // Comes before the other rooms are left: should it throw, the user stays where they were.
    addMember(world, room, uid)
    // Whose client has crashed never left the last one.
    for (const other of world.rooms.values()) {
      if (other !== room) removeMember(world, other, uid, { reason: 'leave' })
    }
    return entryOf(call)
  },

  'POST /voice/leaveRoom': (call) =>
    removeMember(call.world, roomAt(call), call.uid, { reason: 'leave' }),

  'GET /voice/mic/micState': (call) => {
    const { world, uid } = call
    const room = roomAt(call)
    // Counts down the reads until an applicant is seated. With 3 set by the application, the first
    // two reads leave 2 and 1, and the third seats the user and leaves 0. The state is built
    // afterwards, so the third answer already shows the seat.
    const reads = room.seatsToCome.get(uid)
    if (reads === 1) takeSeat(world, room, uid)
    if (reads) room.seatsToCome.set(uid, reads - 1)
    return micState(call)
  },

  'POST /voice/mic/apply': (call) => {
    const { world, uid } = call
    const room = roomAt(call)
    // An application goes one of three ways: seated after some reads if the world says so, at once
    // in free mode, or into the queue. Somebody seated or queued already isn't added twice, and
    // the room hears nothing then.
    if (world.seatedAtRead) room.seatsToCome.set(uid, world.seatedAtRead)
    else if (room.voice_mode === 'free') takeSeat(world, room, uid)
    else if (![...room.seats, ...room.queue].includes(uid)) {
      room.queue.push(uid)
      tellRoom(world, room, 'mic_update')
    }
    return micState(call)
  },

  'POST /voice/mic/leave': (call) => {
    leaveSeat(call.world, roomAt(call), call.uid)
    return micState(call)
  },

  'POST /voice/mic/inviteSeat': (call) => {
    takeSeat(call.world, roomAt(call), call.input.number('uid'))
    return micState(call)
  },

  'POST /voice/mic/kick': (call) => {
    leaveSeat(call.world, roomAt(call), call.input.number('uid'))
    return micState(call)
  },

  'POST /voice/mic/cancelApply': (call) => leaveSeat(call.world, roomAt(call), call.uid),
  'POST /voice/mic/approve': (call) => takeSeat(call.world, roomAt(call), call.input.number('uid')),

  'GET /voice/mic/applyList': (call) => {
    const room = roomAt(call)
    return room.queue.map((uid) => memberOf(call.world, room, uid))
  },

  'POST /voice/setMicMode': (call) => {
    const room = roomAt(call)
    // Only 3 means that the host gives out the seats; any other number sets free mode.
    room.voice_mode = call.input.number('mic_mode') === 3 ? 'host' : 'free'
    // Free mode seats applicants directly, so nobody has to wait. Those in the queue are dropped,
    // not seated, and have to apply again.
    if (room.voice_mode === 'free') room.queue = []
    tellRoom(call.world, room, 'mic_mode_change')
  },

  'POST /voice/kickMember': (call) => {
    const uid = call.input.number('target_uid')
    removeMember(call.world, roomAt(call), uid, { reason: 'kick', is_kick: 1 })
  },

  'POST /voice/pullUser': (call) => {
    roomAt(call).admitted.add(call.input.number('target_uid'))
  },
}

/**
 * Reads the room from the input each time, which lets entryOf and micState take the call alone.
 * Throws for an unknown room, so the callers needn't check.
 */
function roomAt({ world, input }: MemberCall) {
  const room = world.rooms.get(input.number('room_id'))
  if (!room) throw new Refusal('房间不存在或已关闭')
  return room
}

/** What a client needs to enter the room's media and its messaging group. */
function entryOf(call: MemberCall) {
  const { room_id, im_group_id } = roomAt(call)
  return {
    room_id,
    im_group_id,
    sdk_app_id: messagingAppId,
    ...issueUserSig(call.user.im_user_id),
  }
}

/**
 * A room with roles of its own, such as an audition room, decides by them, and whoever isn't
 * listed there is a plain member, 3. Other rooms take the role from their club.
 */
function memberOf(world: World, room: Room, uid: number) {
  const { im_user_id, nickname, avatar, gender } = briefOf(world, uid)
  const { level, is_dev } = userOf(world, uid)
  return {
    uid,
    im_user_id,
    nickname,
    avatar,
    gender,
    is_dev,
    member_level: level,
    role: room.roles ? (room.roles.get(uid) ?? 3) : roleIn(world.clubs.get(room.club_id), { uid }),
    appearance: appearanceOf(world, accountOf(world, uid)),
  }
}

/**
 * The state as the caller sees it. Seats and queue places count from 1: second in the queue gives
 * 2, and somebody who isn't in it gets 0, because indexOf answers -1.
 */
function micState(call: MemberCall) {
  const room = roomAt(call)
  const { uid } = call.user
  return {
    mode: room.voice_mode,
    max_mic: room.max_mic,
    on_mic: room.seats.map((seated, place) => ({
      ...memberOf(call.world, room, seated),
      position: place + 1,
    })),
    self_on_mic: room.seats.includes(uid) ? 1 : 0,
    self_in_queue: room.queue.includes(uid) ? 1 : 0,
    self_queue_position: room.queue.indexOf(uid) + 1,
  }
}
