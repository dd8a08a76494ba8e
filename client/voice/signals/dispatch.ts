import { writeLogLine } from '@/client/core/log/logger'
import { ScreenShareEventType } from '@/client/core/trtc/screenShareSignals'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { noteServerTime } from './leaveReason'

/**
 * Every event that is a room's own matter, by the handler that it goes to. Gifts and a hall's
 * requests have watchers that hear all groups.
 */
export const roomEvents = {
  /** The seats or the mic mode. */
  onMicUpdate: ['mic_update', 'mic_mode_change'],
  onMemberChange: ['member_join', 'member_leave', 'member_update'],
  onAdminChange: ['admin_change'],
  onRoomDestroy: ['room_destroy'],
  onScreenShare: Object.values(ScreenShareEventType),
  onOrderEvent: [
    'end_request',
    'order_completed',
    'order_renew',
    'negotiation_request',
    'negotiation_accept',
    'negotiation_reject',
  ],
} as const

type HandlerName = keyof typeof roomEvents
type Handler = (signal: VoiceRoomUpdateSignal) => void | Promise<void>

/** What somebody who watches a room does about its signals; null for what they leave out. */
export type VoiceRoomSignalHandlers = Record<HandlerName, Handler | null>

const handlerNames = Object.keys(roomEvents) as HandlerName[]

/** Resolves when the handler has; answers whether there is one for the signal. */
export async function dispatchVoiceRoomSignal(
  signal: VoiceRoomUpdateSignal,
  handlers: VoiceRoomSignalHandlers,
): Promise<boolean> {
  const { event, sender, data } = signal
  noteServerTime(signal)
  const name = handlerNames.find((one) => roomEvents[one].some((its) => its === event))
  if (name === 'onScreenShare') {
    writeLogLine('屏享信令', `收到 ${event}`, { event, sender, data })
  }
  const handle = name && handlers[name]
  await handle?.(signal)
  return Boolean(handle)
}
