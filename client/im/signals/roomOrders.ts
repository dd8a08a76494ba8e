import { readNumber, readPositiveInteger, readText, trimmedText } from '@/client/core/api/readers'
import { customSignalOf } from '@/client/core/im/customMessage'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'

/**
 * What staff order everybody in a room to do. Anyone in its group can write such a signal:
 * `judgeRoomOrder` says whether it counts.
 */
export interface RoomOrder {
  room_id: number
  /** Who claims to give the order. */
  operator_im_user_id?: string
  /** Who wrote it, as the messaging service says. */
  sender?: string
  /** Milliseconds since the epoch. */
  ts?: number
}

/** One member shall go to another channel. */
export interface VoiceRoomMoveSignal extends RoomOrder {
  channel_id: string
  channel_name: string
  /** 1 text channel, 2 voice channel. */
  channel_type: 1 | 2
  /** The channel has a password. */
  locked: boolean
  target_im_user_id: string
  operator_nickname: string
}

export type VoiceRoomMove = Omit<VoiceRoomMoveSignal, 'sender' | 'ts'>

/** One message shall go; any of its three ids may be missing, never all. */
export interface VoiceRoomDeleteMsgSignal extends RoomOrder {
  im_msg_id?: string
  im_msg_seq?: number
  /** The number of the server's history row. */
  msg_id?: number
}

const orderText = (type: string, order: object) =>
  JSON.stringify({ type, ...order, ts: Date.now() })

export const buildVoiceRoomMoveSignal = (move: VoiceRoomMove): string =>
  orderText('voice_room_move', move)

/** Everybody's screen of this room shall be empty. */
export const buildVoiceRoomClearMsg = (roomId: number): string =>
  orderText('voice_room_clearMsg', { room_id: roomId })

export const buildVoiceRoomDeleteMsg = (
  deletion: Omit<VoiceRoomDeleteMsgSignal, 'sender' | 'ts'>,
): string => orderText('voice_room_deleteMsg', deletion)

function readOrder(message: NormalizedImMessage, type: string) {
  const signal = customSignalOf(message, type)
  const room_id = readPositiveInteger(signal?.room_id)
  if (!signal || !room_id) return
  const order: RoomOrder = {
    room_id,
    operator_im_user_id: readText(signal.operator_im_user_id),
    sender: readText(message.from),
    ts: readNumber(signal.ts),
  }
  return { signal, order }
}

export function parseVoiceRoomMoveSignal(
  message: NormalizedImMessage,
): VoiceRoomMoveSignal | undefined {
  const { signal, order } = readOrder(message, 'voice_room_move') ?? {}
  const channel_id = readText(signal?.channel_id)
  const target_im_user_id = readText(signal?.target_im_user_id)
  if (!signal || !order || !channel_id || !target_im_user_id) return
  return {
    ...order,
    channel_id,
    channel_name: trimmedText(signal.channel_name) || '目标频道',
    channel_type: Number(signal.channel_type) === 2 ? 2 : 1,
    locked: signal.locked === true,
    target_im_user_id,
    operator_nickname: trimmedText(signal.operator_nickname) || '管理员',
  }
}

export const parseVoiceRoomClearMsg = (message: NormalizedImMessage): RoomOrder | undefined =>
  readOrder(message, 'voice_room_clearMsg')?.order

export function parseVoiceRoomDeleteMsg(
  message: NormalizedImMessage,
): VoiceRoomDeleteMsgSignal | undefined {
  const { signal, order } = readOrder(message, 'voice_room_deleteMsg') ?? {}
  const im_msg_id = readText(signal?.im_msg_id)
  const im_msg_seq = readPositiveInteger(signal?.im_msg_seq)
  const msg_id = readPositiveInteger(signal?.msg_id)
  if (!order || !(im_msg_id || im_msg_seq || msg_id)) return
  return { ...order, im_msg_id, im_msg_seq, msg_id }
}
