import { numberOf, type RawRecord } from '@/client/core/api/readers'
import { getImUserId } from '@/client/core/im/client'
import { scalarText } from '@/client/core/im/customMessage'
import { isSameImUser, isSameNumericUid } from '@/client/core/im/ids'
import { useUserStore } from '@/client/core/stores/user'
import { readPayloadUid, type VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isSystemSignalSender } from '@/client/im/signals/senderRules'
import { hasSelfLeaveIntent } from '../session/selfIntent'

const kickWords = ['kick', 'kicked', 'ban', 'banned', 'remove', 'removed']
const voluntaryWords = ['leave', 'quit', 'exit', 'voluntary', 'self']
const connectionNotices = new Map([
  ['offline', '连接已断开，已离开频道'],
  ['trtc', '已离开频道'],
])

/** A signal that is further behind the server's newest one has been delivered once more. */
const longestDelay = 60
/** By the server's clock, in seconds. */
let newestTold = 0

export function noteServerTime({ sender, ts = 0 }: VoiceRoomUpdateSignal): void {
  if (isSystemSignalSender(sender)) newestTold = Math.max(newestTold, ts)
}

/** Whether a "member_leave" is about the user. */
export const isSelfLeaveEnvelope = (
  { data }: Pick<VoiceRoomUpdateSignal, 'data'>,
  ownUid: unknown,
  ownImUserId: unknown,
): boolean =>
  isSameNumericUid(readPayloadUid(data), ownUid) ||
  isSameImUser(data.im_user_id ?? data.im_uid, ownImUserId)

/** Whether a signal says that the user has left the room. */
export const isOwnLeave = (signal: VoiceRoomUpdateSignal): boolean =>
  signal.event === 'member_leave' &&
  isSelfLeaveEnvelope(signal, useUserStore().profile?.uid, getImUserId())

export const leaveReasonOf = ({ reason, leave_reason, leave_type }: RawRecord): string =>
  ([reason, leave_reason, leave_type].map(scalarText).find(Boolean) ?? '').trim().toLowerCase()

/**
 * What a "member_leave" about the user means: nothing when they left by themselves or it is about an
 * earlier stay, a kick, or that the server took them out after a lost connection.
 */
export function classifyLeaveReason({
  roomId,
  data,
  ts = newestTold,
  hasActiveSessionInRoom,
}: {
  roomId: number | undefined
  data: RawRecord
  ts?: number
  hasActiveSessionInRoom: boolean
}): 'ignore' | 'kick' | 'sync_leave' {
  if (newestTold - ts > longestDelay) return 'ignore'
  const reason = leaveReasonOf(data)
  if (!roomId || hasSelfLeaveIntent(roomId) || voluntaryWords.includes(reason)) return 'ignore'
  // A flag of 0 wins over the reason.
  const kickFlag = numberOf(data.is_kick ?? data.kicked ?? data.is_kicked, -1)
  if (kickFlag === 1 || (kickFlag !== 0 && kickWords.includes(reason))) return 'kick'
  return connectionNotices.has(reason) && hasActiveSessionInRoom ? 'sync_leave' : 'ignore'
}

/** What the user is told after a lost connection; none for other reasons. */
export const leaveNoticeText = (data: RawRecord): string | undefined =>
  connectionNotices.get(leaveReasonOf(data))
