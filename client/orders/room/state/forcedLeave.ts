import { useUserStore } from '@/client/core/stores/user'
import { readPayloadRoomId, type VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isOutOfRoom, isServerSignal } from '@/client/im/signals/senderRules'
import { getActiveVoiceSession } from '@/client/voice/session/state'
import {
  classifyLeaveReason,
  isSelfLeaveEnvelope,
  leaveNoticeText,
} from '@/client/voice/signals/leaveReason'

interface ForcedLeaveContext {
  envelope: VoiceRoomUpdateSignal
  roomId: number
  onForcedLeave: (message: string) => Promise<void>
}

/** Answers whether the signal was about the user's own leaving; others change the member list. */
export async function handleOrderRoomForcedLeave({
  envelope,
  roomId,
  onForcedLeave,
}: ForcedLeaveContext): Promise<boolean> {
  const { event, data } = envelope
  const { target, roomInfo, joinResult } = getActiveVoiceSession() ?? {}
  const ownUid = useUserStore().profile?.uid
  const isAboutUser =
    event === 'member_leave' &&
    isServerSignal(envelope) &&
    (readPayloadRoomId(data) ?? roomId) === roomId &&
    isSelfLeaveEnvelope(envelope, ownUid, roomInfo?.user_id ?? joinResult?.user_id)
  if (!isAboutUser) return false

  const hasActiveSessionInRoom = target?.roomId === roomId
  const meaning = classifyLeaveReason({ roomId, data, hasActiveSessionInRoom })
  if (meaning === 'kick') await onForcedLeave('你已被踢出订单房')
  const isStillHere = () => getActiveVoiceSession()?.target.roomId === roomId
  // The word of an earlier leave may come after the way back in, or from another device.
  const isPutOut = meaning === 'ignore' && isStillHere() && (await isOutOfRoom(roomId))
  if (meaning === 'sync_leave' || (isPutOut && isStillHere())) {
    await onForcedLeave(leaveNoticeText(data) ?? '已离开频道')
  }
  return true
}
