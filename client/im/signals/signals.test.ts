import { expect, test } from 'vitest'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { mapOrderRoomInvite } from './orderRoomInvite'
import {
  buildVoiceRoomClearMsg,
  buildVoiceRoomDeleteMsg,
  buildVoiceRoomMoveSignal,
  parseVoiceRoomClearMsg,
  parseVoiceRoomDeleteMsg,
  parseVoiceRoomMoveSignal,
  type VoiceRoomMove,
} from './roomCommands'
import {
  parseVoiceRoomUpdate,
  readPayloadOnlineCount,
  readPayloadRoomId,
  readPayloadUid,
} from './roomUpdate'
import { parseVoiceSeatAudio } from './seatAudio'

const carrying = (data: unknown, type = 'TIMCustomElem'): NormalizedImMessage => ({
  type,
  payload: { data: typeof data === 'string' ? data : JSON.stringify(data) },
  from: ' t_5 ',
  isSelf: false,
})

const update = { type: 'voice_room_update', event: 'gift_send' }
const seatAudio = { type: 'voice_seat_audio' }
const move = {
  type: 'voice_room_move',
  room_id: 12.9,
  channel_id: '31',
  target_im_user_id: 't_7',
  channel_type: 3,
}
const moved = {
  room_id: 12,
  channel_id: '31',
  channel_name: '目标频道',
  channel_type: 1,
  locked: false,
  target_im_user_id: 't_7',
  operator_nickname: '管理员',
  sender: 't_5',
}
const deletion = { type: 'voice_room_deleteMsg', room_id: 900 }
const invite = { type: 'order_room_invite', room_id: 3, order_no: ' NO1 ' }

test.each([
  [
    parseVoiceRoomUpdate,
    { ...update, data: { room_id: 3 }, ts: 17, seq: 8 },
    { event: 'gift_send', data: { room_id: 3 }, ts: 17, seq: '8', sender: 't_5' },
  ],
  [parseVoiceRoomUpdate, update, { event: 'gift_send', data: {}, sender: 't_5' }],
  [parseVoiceRoomUpdate, [update], undefined],
  [parseVoiceRoomUpdate, 'no json', undefined],
  [parseVoiceRoomUpdate, seatAudio, undefined],
  [parseVoiceSeatAudio, seatAudio, { mic: true, speaker: true, asks: true }],
  [
    parseVoiceSeatAudio,
    { ...seatAudio, mic: 'false', speaker: false, seat: 'leave', uid: 7 },
    { mic: true, speaker: false, seat: 'leave', asks: false },
  ],
  [parseVoiceRoomMoveSignal, move, moved],
  [
    parseVoiceRoomMoveSignal,
    { ...move, channel_type: '2', locked: 1 },
    { ...moved, channel_type: 2 },
  ],
  [parseVoiceRoomMoveSignal, { ...move, channel_id: 31 }, undefined],
  [parseVoiceRoomMoveSignal, { ...move, target_im_user_id: ' ' }, undefined],
  [parseVoiceRoomMoveSignal, { ...move, room_id: 0 }, undefined],
  [parseVoiceRoomClearMsg, { type: 'voice_room_clearMsg' }, undefined],
  [parseVoiceRoomDeleteMsg, deletion, undefined],
  [
    parseVoiceRoomDeleteMsg,
    { ...deletion, msg_id: '12', operator_im_user_id: 't_5' },
    { room_id: 900, msg_id: 12, operator_im_user_id: 't_5', sender: 't_5' },
  ],
  [
    mapOrderRoomInvite,
    invite,
    {
      room_id: 3,
      order_no: 'NO1',
      im_group_id: '',
      inviter_uid: 0,
      inviter_nickname: '好友',
      inviter_avatar: '',
      title: '订单房间',
    },
  ],
  [mapOrderRoomInvite, { ...invite, order_no: ' ' }, undefined],
  [mapOrderRoomInvite, { ...invite, room_id: 0 }, undefined],
])('%o reads %o', (parse, data, signal) => {
  expect(parse(carrying(data))).toEqual(signal)
  expect(parse(carrying(data, 'TIMTextElem'))).toBeUndefined()
})

test('what one client writes the others read', () => {
  const move: VoiceRoomMove = {
    room_id: 12,
    channel_id: '31',
    channel_name: '开黑一队',
    channel_type: 2,
    locked: true,
    target_im_user_id: 't_7',
    operator_im_user_id: 't_5',
    operator_nickname: '小满',
  }
  const sent = { sender: 't_5', ts: expect.any(Number) }
  expect(parseVoiceRoomMoveSignal(carrying(buildVoiceRoomMoveSignal(move)))).toEqual({
    ...move,
    ...sent,
  })
  expect(parseVoiceRoomClearMsg(carrying(buildVoiceRoomClearMsg(900)))).toEqual({
    room_id: 900,
    ...sent,
  })
  const message = { room_id: 900, im_msg_id: 'm1', im_msg_seq: 57 }
  expect(parseVoiceRoomDeleteMsg(carrying(buildVoiceRoomDeleteMsg(message)))).toEqual({
    ...message,
    ...sent,
  })
})

test.each([
  [readPayloadRoomId, { room_id: '12.9' }, 12],
  [readPayloadRoomId, { roomId: 5 }, 5],
  [readPayloadRoomId, { room_id: 0, roomId: 5 }, undefined],
  [readPayloadRoomId, undefined, undefined],
  [readPayloadUid, { user_id: '7', member_uid: 8 }, 7],
  [readPayloadOnlineCount, { room_online_count: 0, online: 3 }, 0],
  [readPayloadOnlineCount, { online: '3.5' }, 3],
  [readPayloadOnlineCount, { online_count: -1 }, undefined],
])('%o of %o is %o', (read, data, value) => {
  expect(read(data)).toBe(value)
})
