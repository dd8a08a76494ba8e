import { ref } from 'vue'
import { pending } from '@/client/core/pending'
import type { VoiceRoomMoveSignal } from '@/client/im/signals/roomCommands'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'

/** What a room's screen does about the signals of its group; failures are its own to handle. */
export interface VoiceRoomSignalHandlers {
  /** The seats or who decides about them. */
  onMicUpdate: () => unknown
  /** Somebody came, went or changed. */
  onMemberChange: (signal: VoiceRoomUpdateSignal) => unknown
  onAdminChange: () => unknown
  onRoomDestroy: () => unknown
  onScreenShare?: (signal: VoiceRoomUpdateSignal) => unknown
  /** Whoever it is about, and whoever wrote it: see `judgeRoomCommand`. */
  onVoiceRoomMove?: (signal: VoiceRoomMoveSignal) => unknown
}

interface SignalBinderOptions {
  getRoomId: () => number
  /** Asked anew for every signal. */
  getHandlers: () => VoiceRoomSignalHandlers
}

export const useVoiceRoomSignalBinder = pending((_options: SignalBinderOptions) => ({
  /** Empty while unbound. */
  activeImGroupId: ref(''),
  /** Another group's signals are no longer followed. */
  bind(_imGroupId: string): void {},
  unbind(): void {},
}))
