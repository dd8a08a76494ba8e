import { useUserStore } from '@/client/core/stores/user'
import { readPayloadRoomId, type VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isOutOfRoom, isServerSignal } from '@/client/im/signals/senderRules'
import { leaveIfPutOut } from '@/client/voice/session/connection'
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
  const meaning = classifyLeaveReason({ ...envelope, roomId, hasActiveSessionInRoom })
  if (meaning === 'kick') await onForcedLeave('你已被踢出订单房')
  else if (meaning === 'sync_leave') await onForcedLeave(leaveNoticeText(data) ?? '已离开频道')
  // The word of an earlier leave may come after the way back in, or from another device.
  else await leaveIfPutOut(isOutOfRoom)
  return true
}
