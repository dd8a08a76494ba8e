import { pending } from '@/client/core/pending'
import type { VoiceRoomSession, VoiceRoomTarget } from './state'

/** A newer entry took this one's place, or the user has gone elsewhere: nobody needs to be told. */
export class VoiceRoomEnterSupersededError extends Error {
  override readonly name = 'VoiceRoomEnterSupersededError'

  constructor() {
    super('进房请求已被新的频道切换取代')
  }
}

export const isVoiceRoomEnterSuperseded = (error: unknown): boolean =>
  error instanceof VoiceRoomEnterSupersededError

/**
 * The main window's way into its one voice room; another room is left first. Without `trtc` it is a
 * text channel. Fails with an error whose text can be shown, and has left no trace then.
 */
export const enterVoiceRoom = pending(
  async (_target: VoiceRoomTarget, _options: { trtc: boolean }): Promise<VoiceRoomSession> => {
    throw new VoiceRoomEnterSupersededError()
  },
)

/** Ends an entry that is still under way. */
export const bumpVoiceRoomEnterGeneration = pending((): void => {})

export interface LeaveOptions {
  /** The server takes the user off the seat by itself. */
  skipLeaveMic?: boolean
  /** For quitting: waits less, and not at all for the server. */
  fast?: boolean
}

/** Never fails; all who ask while the room is being left wait for the same leave. */
export const leaveVoiceRoom = pending(async (_options?: LeaveOptions): Promise<void> => {})

export interface VoiceRoomLeaveEvent {
  targetId: string
  roomId: number
  kind: VoiceRoomSession['kind']
}

/** Told at the start of every leave. Answers the function that ends the subscription. */
export const onVoiceRoomLeave = pending(
  (_listener: (event: VoiceRoomLeaveEvent) => void) => (): void => {},
)
