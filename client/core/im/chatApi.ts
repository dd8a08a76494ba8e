import { isRecord } from '@/shared/utils/isRecord'
import type { ListResult } from '../api/lists'
import {
  numbersOf,
  presentFlagsOf,
  presentNumbersOf,
  presentTextsOf,
  textsOf,
} from '../api/readers'
import { type RequestOptions, request } from '../http/request'
import type { ImCredential } from './vocabulary'

export const getImUserSig = (options?: RequestOptions) =>
  request.get('/chat/userSig', options).then(
    (answer): ImCredential => ({
      ...textsOf(answer, 'user_id', 'user_sig'),
      ...presentTextsOf(answer, 'im_user_id'),
      ...numbersOf(answer, 'sdk_app_id', 'expire_at'),
    }),
  )

interface HistoryPage {
  page: number
  size: number
}

/** Newest first; the rows are read by whoever shows them. */
export const getRoomMessageList = (
  params: HistoryPage & { room_id: number },
  options?: RequestOptions,
) => request.get('/chat/roomMsgList', { ...options, params }).then(toHistory)

export const getPrivateMessageList = (
  params: HistoryPage & { target_uid: number },
  options?: RequestOptions,
) => request.get('/chat/privateMsgList', { ...options, params }).then(toHistory)

/** Unlike other lists, one without a `total` counts as having none. */
function toHistory(answer: unknown): ListResult<unknown> {
  if (Array.isArray(answer)) return { total: answer.length, list: answer }
  const { total, list } = isRecord(answer) ? answer : {}
  return { total: Number(total) || 0, list: Array.isArray(list) ? list : [] }
}

export interface RoomMessageRef {
  room_id: number
  msg_id: number
}

export const recallRoomMessage = (message: RoomMessageRef, options?: RequestOptions) =>
  request.post('/chat/recallMsg', message, options)

export const deleteRoomMessage = (message: RoomMessageRef, options?: RequestOptions) =>
  request.post('/chat/deleteMsg', message, options)

const toPermission = (answer: unknown) => ({
  ...presentFlagsOf(answer, 'can_send'),
  /** `remaining` is -1 when unlimited. */
  ...presentNumbersOf(answer, 'remaining', 'limit'),
  /** Why it is refused. */
  ...presentTextsOf(answer, 'tip'),
})

export const getPrivateMessagePermission = (targetUid: number, options?: RequestOptions) =>
  request
    .get('/chat/canSendPrivateMsg', { ...options, params: { target_uid: targetUid } })
    .then(toPermission)
