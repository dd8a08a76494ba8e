import { pending } from '@/client/core/pending'

export interface FloatingVoiceKeeperOptions {
  roomId: number
  imGroupId: string
  /** The user was put out of the room, or it was closed; the message says so. */
  onForcedLeave: (message: string) => Promise<void>
}

/** Follows a club's voice room while it floats; order rooms have a keeper of their own. */
export const startVoiceFloatingKeeper = pending((_options: FloatingVoiceKeeperOptions): void => {})

/** For the screen that takes the room back. */
export const stopVoiceFloatingKeeper = pending((): void => {})
