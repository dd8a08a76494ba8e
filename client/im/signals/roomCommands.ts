import {
  readNumber,
  readPlainText,
  readPositiveInteger,
  readText,
  trimmedText,
} from '@/client/core/api/readers'
import { customSignalOf } from '@/client/core/im/customMessage'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'

/**
 * What staff tell everybody in a room to do. Anyone in its group can write such a signal:
 * `judgeRoomCommand` says whether it counts.
 */
export interface RoomCommand {
  room_id: number
  /** Who claims to give it. */
  operator_im_user_id?: string
  /** Who wrote it, as the messaging service says. */
  sender?: string
  /** Milliseconds since the epoch. */
  ts?: number
}

/** One member shall go to another channel. */
export interface VoiceRoomMoveSignal extends RoomCommand {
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
export interface VoiceRoomDeleteMsgSignal extends RoomCommand {
  im_msg_id?: string
  im_msg_seq?: number
  /** The number of the server's history row. */
  msg_id?: number
}

const commandText = (type: string, command: object) =>
  JSON.stringify({ type, ...command, ts: Date.now() })

export const buildVoiceRoomMoveSignal = (move: VoiceRoomMove): string =>
  commandText('voice_room_move', move)

/** Everybody's screen of this room shall be empty. */
export const buildVoiceRoomClearMsg = (roomId: number): string =>
  commandText('voice_room_clearMsg', { room_id: roomId })

export const buildVoiceRoomDeleteMsg = (
  deletion: Omit<VoiceRoomDeleteMsgSignal, 'sender' | 'ts'>,
): string => commandText('voice_room_deleteMsg', deletion)

function readCommand(message: NormalizedImMessage, type: string) {
  const signal = customSignalOf(message, type)
  const room_id = readPositiveInteger(signal?.room_id)
  if (!signal || !room_id) return
  const command: RoomCommand = {
    room_id,
    operator_im_user_id: readText(signal.operator_im_user_id),
    sender: readText(message.from),
    ts: readNumber(signal.ts),
  }
  return { signal, command }
}

export function parseVoiceRoomMoveSignal(
  message: NormalizedImMessage,
): VoiceRoomMoveSignal | undefined {
  const { signal, command } = readCommand(message, 'voice_room_move') ?? {}
  const channel_id = readPlainText(signal?.channel_id)
  const target_im_user_id = readPlainText(signal?.target_im_user_id)
  if (!signal || !command || !channel_id || !target_im_user_id) return
  return {
    ...command,
    channel_id,
    channel_name: trimmedText(signal.channel_name) || '目标频道',
    channel_type: Number(signal.channel_type) === 2 ? 2 : 1,
    locked: signal.locked === true,
    target_im_user_id,
    operator_nickname: trimmedText(signal.operator_nickname) || '管理员',
  }
}

export const parseVoiceRoomClearMsg = (message: NormalizedImMessage): RoomCommand | undefined =>
  readCommand(message, 'voice_room_clearMsg')?.command

export function parseVoiceRoomDeleteMsg(
  message: NormalizedImMessage,
): VoiceRoomDeleteMsgSignal | undefined {
  const { signal, command } = readCommand(message, 'voice_room_deleteMsg') ?? {}
  const im_msg_id = readText(signal?.im_msg_id)
  const im_msg_seq = readPositiveInteger(signal?.im_msg_seq)
  const msg_id = readPositiveInteger(signal?.msg_id)
  if (!command || !(im_msg_id || im_msg_seq || msg_id)) return
  return { ...command, im_msg_id, im_msg_seq, msg_id }
}
