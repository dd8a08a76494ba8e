import { tryOnScopeDispose } from '@vueuse/core'
import { ref } from 'vue'
import { onImMessagesReceived } from '@/client/core/im/events'
import { isMessageInGroup, isObjectLike } from '@/client/core/im/messages'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { writeLogLine } from '@/client/core/log/logger'
import {
  parseVoiceRoomMoveSignal,
  type VoiceRoomMoveSignal,
} from '@/client/im/signals/roomCommands'
import { parseVoiceRoomUpdate, readPayloadRoomId } from '@/client/im/signals/roomUpdate'
import {
  isGenuineForcedLeave,
  judgeMove,
  type RoomMemberList,
} from '@/client/im/signals/senderRules'
import { dispatchVoiceRoomSignal, type VoiceRoomSignalHandlers } from '../signals/dispatch'
import { isOwnLeave } from '../signals/leaveReason'

/** What a room's screen does about the signals of its group; failures are its own to handle. */
export interface RoomScreenSignalHandlers extends VoiceRoomSignalHandlers {
  /**
   * Of the user. "ask": the sender may hold the right, which only the server knows, so the user
   * decides. Moves by anybody else aren't told.
   */
  onVoiceRoomMove?: (signal: VoiceRoomMoveSignal, verdict: 'obey' | 'ask') => unknown
}

interface SignalBinderOptions {
  getRoomId: () => number
  /** Asked anew for every signal. */
  getHandlers: () => RoomScreenSignalHandlers
  /** Staff among them may move others; without them only the server may. */
  memberList?: RoomMemberList
}

export function useVoiceRoomSignalBinder(options: SignalBinderOptions) {
  const { getRoomId, getHandlers, memberList } = options
  const activeImGroupId = ref('')
  let endMessages: (() => void) | undefined

  async function follow(message: NormalizedImMessage): Promise<void> {
    const [roomId, group] = [getRoomId(), activeImGroupId.value]
    if (!roomId || !isObjectLike(message) || !isMessageInGroup(message, group)) return
    const isStillThere = () => getRoomId() === roomId && activeImGroupId.value === group

    const move = parseVoiceRoomMoveSignal(message)
    if (move) {
      writeLogLine('移动频道信令', '收到 voice_room_move', { ...move })
      const judged = await judgeMove(move, memberList)
      if (judged && isStillThere()) getHandlers().onVoiceRoomMove?.(...judged)
      return
    }

    const signal = parseVoiceRoomUpdate(message)
    if (!signal || (readPayloadRoomId(signal.data) ?? roomId) !== roomId) return
    if (signal.event === 'room_destroy' || isOwnLeave(signal)) {
      const isGenuine = await isGenuineForcedLeave(signal.sender, roomId)
      if (!isGenuine || !isStillThere()) return
    }
    await dispatchVoiceRoomSignal(signal, getHandlers())
  }

  /** Another group's signals are no longer followed. */
  function bind(imGroupId: string): void {
    unbind()
    activeImGroupId.value = imGroupId
    endMessages = onImMessagesReceived((messages) => messages.forEach(follow))
  }

  function unbind(): void {
    endMessages?.()
    endMessages = undefined
    activeImGroupId.value = ''
  }
  tryOnScopeDispose(unbind)

  return {
    /** Empty while unbound. */
    activeImGroupId,
    bind,
    unbind,
  }
}
