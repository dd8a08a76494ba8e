import { pending } from '@/client/core/pending'

/** Shows the toast and answers whether the window opened. */
export type OpenFloating = (
  toast: string,
  options: { minimizeMain?: boolean; silent?: boolean },
) => Promise<boolean>

export interface FloatOptions {
  /** How the room's own screen opens the window; others need none. */
  openFloating?: OpenFloating
  minimizeMain?: boolean
  /** Without a toast. */
  silent?: boolean
  /** The screen that lets go of the room forgets it. */
  clearPageRoomInfo?: () => void
}

/**
 * Lets the voice room go on in the floating window while the user is elsewhere. False: the window
 * couldn't open, and the room stays with its screen.
 */
export const floatVoiceRoom = pending(async (_options?: FloatOptions): Promise<boolean> => true)
