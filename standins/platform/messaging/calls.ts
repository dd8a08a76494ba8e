import { type Calls, type MemberCall, Refusal } from '../api/call'
import { appearanceOf } from '../appearance/views'
import { beijingTime } from '../clock'
import { issueUserSig, messagingAppId } from '../credentials'
import { accountOf, userOf } from '../people/rules'
import type { World } from '../world'
import { threadOf } from './conversations'
import type { Message } from './records'

export const chatCalls: Calls = {
  'GET /chat/userSig': ({ user: { im_user_id } }) => ({
    ...issueUserSig(im_user_id),
    im_user_id,
    sdk_app_id: messagingAppId,
  }),

  'GET /chat/canSendPrivateMsg': () => ({ can_send: true, remaining: -1, limit: 0, tip: '' }),

  'GET /chat/roomMsgList': (call) => historyOf(call, roomThread(call)),

  'GET /chat/privateMsgList': (call) => {
    const peer = userOf(call.world, call.input.number('target_uid'))
    return historyOf(call, threadOf(call.world, call.user.im_user_id, `C2C${peer.im_user_id}`))
  },

  'POST /chat/recallMsg': takeBack,
  'POST /chat/deleteMsg': takeBack,
}

function roomThread({ world, input, user }: MemberCall) {
  const room = world.rooms.get(input.number('room_id'))
  if (!room) throw new Refusal('房间不存在或已关闭')
  return threadOf(world, user.im_user_id, `GROUP${room.im_group_id}`)
}

function takeBack(call: MemberCall) {
  const message = roomThread(call).find(({ row }) => row === call.input.number('msg_id'))
  if (!message) throw new Refusal('消息不存在')
  message.isRevoked = true
}

/** Signals and recalled messages have no row. */
const messageKinds: Record<string, number> = {
  TIMTextElem: 1,
  TIMImageElem: 2,
  TIMVideoElem: 4,
  TIMFaceElem: 7,
  TIMSoundElem: 9,
}

/** Newest first. */
function historyOf({ world, input }: MemberCall, thread: Message[]) {
  const shown = thread.filter(({ type, isRevoked }) => messageKinds[type] && !isRevoked)
  const { total, list } = input.page(shown.reverse())
  return { total, list: list.map((message) => rowOf(world, message)) }
}

function rowOf(world: World, message: Message) {
  const { row, type, payload, sequence, time, from, cloudCustomData = '' } = message
  const { uid, im_user_id, custom_id, nickname, avatar, is_dev, level } = userOf(
    world,
    Number(from.slice('t_'.length)),
  )
  return {
    id: row,
    msg_type: messageKinds[type],
    content: payload.text ?? JSON.stringify(payload),
    im_msg_seq: sequence,
    created_at: beijingTime((time * 1000 - Date.now()) / 60_000),
    from_uid: uid,
    uid,
    im_user_id,
    custom_id,
    nickname,
    avatar,
    is_dev,
    member_level: level,
    appearance: appearanceOf(world, accountOf(world, uid)),
    at_user_list: payload.atUserList ?? [],
    cloud_custom_data: cloudCustomData,
    is_expired: 0,
  }
}
