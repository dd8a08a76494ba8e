import {
  type RawRecord,
  readNumber,
  readObject,
  readPositiveInteger,
  readText,
} from '@/client/core/api/readers'
import { customSignalOf, scalarText } from '@/client/core/im/customMessage'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'

/** What the server tells everybody in a room's group: seats, members, shares, gifts, orders. */
export interface VoiceRoomUpdateSignal {
  event: string
  data: RawRecord
  /** Seconds from the server, milliseconds from a client. */
  ts?: number
  seq?: string
  /** Who wrote it, as the messaging service says. */
  sender?: string
  /** As his messages show it. */
  senderName?: string
}

export function parseVoiceRoomUpdate(
  message: Pick<NormalizedImMessage, 'type' | 'payload' | 'from' | 'nick'>,
): VoiceRoomUpdateSignal | undefined {
  const signal = customSignalOf(message, 'voice_room_update')
  return (
    signal && {
      event: scalarText(signal.event),
      data: readObject(signal.data) ?? {},
      ts: readNumber(signal.ts),
      seq: scalarText(signal.seq).trim() || undefined,
      sender: readText(message.from),
      senderName: readText(message.nick),
    }
  )
}

/** A signal that names no room is meant for every room that listens. */
export const readPayloadRoomId = (data?: RawRecord): number | undefined =>
  readPositiveInteger(data?.room_id ?? data?.roomId)

export const readPayloadUid = (data?: RawRecord): number | undefined =>
  readPositiveInteger(data?.uid ?? data?.target_uid ?? data?.user_id ?? data?.member_uid)

export function readPayloadOnlineCount(data?: RawRecord): number | undefined {
  const count = readNumber(data?.room_online_count ?? data?.online_count ?? data?.online)
  return count !== undefined && count >= 0 ? Math.trunc(count) : undefined
}
