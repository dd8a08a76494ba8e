import { onImMessagesReceived } from '@/client/core/im/events'
import { isMessageInGroup } from '@/client/core/im/messages'
import { createLogger } from '@/client/core/log/logger'
import {
  parseVoiceRoomUpdate,
  readPayloadRoomId,
  type VoiceRoomUpdateSignal,
} from '@/client/im/signals/roomUpdate'
import { isGenuineForcedLeave } from '@/client/im/signals/senderRules'
import { errorText } from '@/shared/utils/errorText'
import { sessionHooks } from '../session/hooks'
import { getActiveVoiceSession } from '../session/state'
import { dispatchVoiceRoomSignal } from '../signals/dispatch'
import {
  classifyLeaveReason,
  isOwnLeave,
  leaveNoticeText,
  leaveReasonOf,
} from '../signals/leaveReason'
import { refreshFloatedRoom } from './refreshFloatedRoom'

export interface FloatingVoiceKeeperOptions {
  roomId: number
  imGroupId: string
  /** The user was put out of the room, or it was closed; the message says so. */
  onForcedLeave: (message: string) => Promise<void>
}

const logger = createLogger('语音浮窗IM')
let kept: FloatingVoiceKeeperOptions | undefined
let endSubscription: (() => void) | undefined

const isInRoom = (roomId: number) => getActiveVoiceSession()?.target.roomId === roomId
const isKeeping = (roomId: number) => kept?.roomId === roomId && isInRoom(roomId)

export const isVoiceFloatingKeeperActive = (): boolean =>
  kept !== undefined && isKeeping(kept.roomId)

/** Follows a club's voice room while it floats; order rooms have a keeper of their own. */
export function startVoiceFloatingKeeper(options: FloatingVoiceKeeperOptions): void {
  stopVoiceFloatingKeeper()
  kept = options
  endSubscription = onImMessagesReceived((messages) => {
    for (const message of messages) {
      if (!isMessageInGroup(message, options.imGroupId)) continue
      const signal = parseVoiceRoomUpdate(message)
      if (signal) follow(signal, options)
    }
  })
  void refreshFloatingVoiceMembers(options.roomId)
}

/** For the screen that takes the room back. */
export function stopVoiceFloatingKeeper(): void {
  endSubscription?.()
  endSubscription = undefined
  kept = undefined
}

sessionHooks.voiceRoomKeeper = {
  stop: stopVoiceFloatingKeeper,
  refresh: () => void (kept && refreshFloatingVoiceMembers(kept.roomId)),
}

function follow(
  signal: VoiceRoomUpdateSignal,
  { roomId, onForcedLeave }: FloatingVoiceKeeperOptions,
): void {
  if ((readPayloadRoomId(signal.data) ?? roomId) !== roomId) return
  const refresh = () => refreshFloatingVoiceMembers(roomId)

  /** Anybody in the group can claim that the room is over, and it may be over already. */
  async function end(message: string): Promise<void> {
    if (!(await isGenuineForcedLeave(signal.sender, roomId)) || !isKeeping(roomId)) return
    logger.warn('浮窗托管期间被移出语音频道', { roomId, reason: leaveReasonOf(signal.data) })
    await onForcedLeave(message)
  }

  async function onMemberChange(): Promise<void> {
    if (!isOwnLeave(signal)) return refresh()
    const { data } = signal
    const meaning = classifyLeaveReason({ roomId, data, hasActiveSessionInRoom: isInRoom(roomId) })
    if (meaning === 'kick') await end('你已被踢出频道')
    if (meaning === 'sync_leave') await end(leaveNoticeText(data) ?? '已离开频道')
  }

  void dispatchVoiceRoomSignal(signal, {
    onMicUpdate: refresh,
    onAdminChange: refresh,
    onMemberChange,
    onRoomDestroy: () => end('频道已关闭'),
  })
}

async function refreshFloatingVoiceMembers(roomId: number): Promise<void> {
  try {
    await refreshFloatedRoom(roomId, () => isKeeping(roomId))
  } catch (failure) {
    logger.warn('浮窗成员刷新失败', { roomId, error: errorText(failure) })
  }
}
