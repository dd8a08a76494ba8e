import { getVoiceRoomMembers } from '@/client/core/api/voice'
import { onImMessagesReceived } from '@/client/core/im/events'
import { isMessageInGroup } from '@/client/core/im/messages'
import { createLogger } from '@/client/core/log/logger'
import { spaced } from '@/client/core/time/spaced'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import {
  parseVoiceRoomMoveSignal,
  type VoiceRoomMoveSignal,
} from '@/client/im/signals/roomCommands'
import {
  parseVoiceRoomUpdate,
  readPayloadRoomId,
  type VoiceRoomUpdateSignal,
} from '@/client/im/signals/roomUpdate'
import { parseVoiceSeatAudio } from '@/client/im/signals/seatAudio'
import {
  isGenuineForcedLeave,
  isOutOfRoom,
  judgeMove,
  type RoomMemberList,
} from '@/client/im/signals/senderRules'
import { followShareSignal } from '@/client/screen-share/channel/shareWithoutPage'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { toRoomMemberView } from '../members/memberViews'
import { answerSeatAudio } from '../session/answerSeatAudio'
import { leaveIfPutOut } from '../session/connection'
import { sessionHooks } from '../session/hooks'
import { getActiveVoiceSession } from '../session/state'
import { dispatchVoiceRoomSignal } from '../signals/dispatch'
import {
  classifyLeaveReason,
  isOwnLeave,
  leaveNoticeText,
  leaveReasonOf,
} from '../signals/leaveReason'
import { hasRoomScreen } from './floatAway'
import { refreshFloatedRoom } from './refreshFloatedRoom'

export interface FloatingVoiceKeeperOptions {
  roomId: number
  imGroupId: string
  /** The user was put out of the room, or it was closed; the message says so. */
  onForcedLeave: (message: string) => Promise<void>
  /** Somebody moves the user to another channel; "ask": who may not have the right to. */
  onMove: (move: VoiceRoomMoveSignal, verdict: 'obey' | 'ask') => Promise<void>
}

const logger = createLogger('语音浮窗IM')
let kept: FloatingVoiceKeeperOptions | undefined
let endSubscription: (() => void) | undefined

const isInRoom = (roomId: number) => getActiveVoiceSession()?.target.roomId === roomId
const isKeeping = (roomId: number) => kept?.roomId === roomId && isInRoom(roomId)

const refreshMembers = (roomId: number) => refreshFloatedRoom(roomId, () => isKeeping(roomId))

export const isVoiceFloatingKeeperActive = (): boolean =>
  kept !== undefined && isKeeping(kept.roomId)

/** Follows a club's voice room while it floats; order rooms have a keeper of their own. */
export function startVoiceFloatingKeeper(options: FloatingVoiceKeeperOptions): void {
  stopVoiceFloatingKeeper()
  kept = options
  const refresh = spaced(() => refreshMembers(options.roomId), 1000)
  endSubscription = onImMessagesReceived((messages) => {
    for (const message of messages) {
      if (!isMessageInGroup(message, options.imGroupId)) continue
      const signal = parseVoiceRoomUpdate(message)
      if (signal) follow(signal, options, refresh)
      const move = parseVoiceRoomMoveSignal(message)
      if (move) void followMove(move, options)
      const { asks, seat } = parseVoiceSeatAudio(message) ?? {}
      if ((asks || seat === 'join') && !hasRoomScreen()) answerSeatAudio()
    }
  })
  void refreshMembers(options.roomId)
}

/** For the screen that takes the room back. */
export function stopVoiceFloatingKeeper(): void {
  endSubscription?.()
  endSubscription = undefined
  kept = undefined
}

sessionHooks.voiceRoomKeeper = {
  stop: stopVoiceFloatingKeeper,
  refresh: () => void (kept && refreshMembers(kept.roomId)),
}

function follow(
  signal: VoiceRoomUpdateSignal,
  { roomId, onForcedLeave }: FloatingVoiceKeeperOptions,
  refresh: () => Promise<void>,
): void {
  if ((readPayloadRoomId(signal.data) ?? roomId) !== roomId) return

  /** Anybody in the group can claim that the room is over, and it may be over already. */
  async function end(message: string): Promise<void> {
    if (!(await isGenuineForcedLeave(signal.sender, roomId)) || !isKeeping(roomId)) return
    logger.warn('浮窗托管期间被移出语音频道', { roomId, reason: leaveReasonOf(signal.data) })
    await onForcedLeave(message)
  }

  async function onMemberChange(): Promise<void> {
    if (!isOwnLeave(signal)) return refresh()
    const hasActiveSessionInRoom = isInRoom(roomId)
    const meaning = classifyLeaveReason({ ...signal, roomId, hasActiveSessionInRoom })
    if (meaning === 'kick') await end('你已被踢出频道')
    else if (meaning === 'sync_leave') await end(leaveNoticeText(signal.data) ?? '已离开频道')
    else await leaveIfPutOut(isOutOfRoom)
  }

  void dispatchVoiceRoomSignal(signal, {
    onMicUpdate: refresh,
    onAdminChange: refresh,
    onMemberChange,
    onRoomDestroy: () => end('频道已关闭'),
    async onScreenShare(told) {
      if (!hasRoomScreen()) await followShareSignal(told)
    },
    onOrderEvent: null,
  })
}

/** A screen that was only put away with the main window follows the move itself. */
async function followMove(
  move: VoiceRoomMoveSignal,
  { roomId, onMove }: FloatingVoiceKeeperOptions,
): Promise<void> {
  if (hasRoomScreen()) return
  const judged = await judgeMove(move, memberListOf(roomId))
  if (judged && isKeeping(roomId)) await onMove(...judged)
}

/** The floating window has only some of the members. */
function memberListOf(roomId: number): RoomMemberList {
  let members: RoomMemberView[] = []
  return {
    members: () => members,
    async reload() {
      const { list } = await getVoiceRoomMembers({ room_id: roomId }, { silent: true })
      const catalog = useAppearanceStore().publishedItemMap
      members = list.map((member) => toRoomMemberView(member, catalog))
    },
  }
}
