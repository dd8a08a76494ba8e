import { writeLogLine } from '@/client/core/log/logger'
import { ScreenShareEventType } from '@/client/core/trtc/screenShareSignals'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'

type Told = void | Promise<void>

/** What somebody who watches a room does about its signals; they only say what to read anew. */
export interface VoiceRoomSignalHandlers {
  /** The seats or the mic mode. */
  onMicUpdate: () => Told
  onMemberChange: (signal: VoiceRoomUpdateSignal) => Told
  onAdminChange: () => Told
  onRoomDestroy: () => Told
  onScreenShare?: (signal: VoiceRoomUpdateSignal) => Told
}

const screenShareEvents = new Set<string>(Object.values(ScreenShareEventType))

/** Resolves when the handler has; answers whether there is one for the signal. */
export async function dispatchVoiceRoomSignal(
  signal: VoiceRoomUpdateSignal,
  handlers: VoiceRoomSignalHandlers,
): Promise<boolean> {
  const handle = handlerOf(signal, handlers)
  await handle?.(signal)
  return handle !== undefined
}

function handlerOf({ event, sender, data }: VoiceRoomUpdateSignal, on: VoiceRoomSignalHandlers) {
  switch (event) {
    case 'mic_update':
    case 'mic_mode_change':
      return on.onMicUpdate
    case 'member_join':
    case 'member_leave':
    case 'member_update':
      return on.onMemberChange
    case 'admin_change':
      return on.onAdminChange
    case 'room_destroy':
      return on.onRoomDestroy
  }
  if (!screenShareEvents.has(event)) return
  writeLogLine('屏享信令', `收到 ${event}`, { event, sender, data })
  return on.onScreenShare
}
