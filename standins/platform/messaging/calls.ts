import { uidFromImUserId } from '@/shared/utils/imUserId'
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { appearanceOf } from '../appearance/views'
import { beijingTime } from '../clock'
import { roleIn } from '../clubs/rules'
import { issueUserSig, messagingAppId } from '../credentials'
import { userOf } from '../people/rules'
import type { World } from '../world'
import { threadOf, visibleTo } from './conversations'
import { revoke } from './delivery'
import type { Message } from './records'

export const chatCalls: Calls = {
  'GET /chat/userSig': ({ user: { im_user_id } }) => ({
    ...issueUserSig(im_user_id),
    im_user_id,
    sdk_app_id: messagingAppId,
  }),

  'GET /chat/canSendPrivateMsg': (call) => {
    const thread = privateThread(call)
    const own = thread.filter(({ from }) => from === call.user.im_user_id).length
    if (own < thread.length) return { can_send: true, remaining: -1, limit: 0, tip: '' }
    return {
      can_send: own < mostUnanswered,
      remaining: mostUnanswered - own,
      limit: mostUnanswered,
    }
  },

  'GET /chat/roomMsgList': (call) => {
    const { world, input } = call
    const { total, list } = historyOf(call, roomThread(call))
    const club = world.clubs.get(world.rooms.get(input.number('room_id'))?.club_id ?? 0)
    const roleOf = (uid = 0) => roleIn(club, { uid })
    return { total, list: list.map((row) => ({ ...row, role: roleOf(row.uid) })) }
  },

  'GET /chat/privateMsgList': (call) => historyOf(call, privateThread(call)),

  'POST /chat/recallMsg': takeBack,
  'POST /chat/deleteMsg': takeBack,
}

/** Before the other one has answered. */
const mostUnanswered = 3

function privateThread({ world, input, user }: MemberCall) {
  const peer = userOf(world, input.number('target_uid'))
  return visibleTo(world, user.im_user_id, `C2C${peer.im_user_id}`)
}

function roomThread({ world, input, user }: MemberCall) {
  const room = world.rooms.get(input.number('room_id'))
  if (!room) throw new Refusal('房间不存在或已关闭')
  return threadOf(world, user.im_user_id, `GROUP${room.im_group_id}`)
}

/** Everybody's client takes the message off the screen. */
function takeBack(call: MemberCall) {
  const message = roomThread(call).find(({ row }) => row === call.input.number('msg_id'))
  if (!message) throw new Refusal('消息不存在')
  revoke(call.world, message, call.user.im_user_id)
}

/** What the service writes itself has no row. */
const messageKinds: Record<string, number> = {
  TIMTextElem: 1,
  TIMCustomElem: 1,
  TIMImageElem: 2,
  RoomNotice: 3,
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

/** Some kinds are kept as their bare text, others as JSON of one form or another. */
function contentOf({ type, payload }: Message) {
  const { text, data, index } = payload
  if (type !== 'TIMFaceElem') return text ?? data ?? JSON.stringify(payload)
  if (index === 1) return data
  return JSON.stringify({ MsgType: type, MsgContent: { Index: index, Data: data } })
}

const senderOf = (world: World, { from }: Message) => {
  const uid = uidFromImUserId(from) ?? 0
  const account = world.accounts.get(uid)
  return { ...world.users.get(uid), appearance: account && appearanceOf(world, account) }
}

function rowOf(world: World, message: Message) {
  const { row, type, payload, sequence, time, cloudCustomData = '' } = message
  const sender = senderOf(world, message)
  // The platform's own account is no user.
  const {
    uid,
    im_user_id = message.from,
    custom_id,
    nickname,
    avatar,
    is_dev,
    level,
    appearance,
  } = sender
  return {
    id: row,
    msg_type: messageKinds[type],
    content: contentOf(message),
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
    appearance,
    at_user_list: payload.atUserList ?? [],
    cloud_custom_data: cloudCustomData,
    is_expired: 0,
  }
}
