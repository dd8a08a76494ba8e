import { pending } from '@/client/core/pending'

export interface VoiceRoomConnectionEvent {
  /** After "forcedLeave" the room has been left and the floating window is closed. */
  type: 'connectionLost' | 'connectionRecovered' | 'forcedLeave'
  roomId: number
  /** Only with "forcedLeave". */
  reason?: 'timeout' | 'disconnected'
}

export const handleTrtcConnectionEvent = pending(
  (_event: { type: string; data?: unknown }): void => {},
)

/** Answers the function that ends the subscription. */
export const onVoiceRoomConnectionEvent = pending(
  (_listener: (event: VoiceRoomConnectionEvent) => void) => (): void => {},
)
