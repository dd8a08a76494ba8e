import type { MicState } from '@/client/core/api/voiceRecords'
import { pending } from '@/client/core/pending'

/**
 * Brings the engine in line with the seats: the user's role, whose sound is played, and whether the
 * microphone may be heard. Fails when the engine does.
 */
export const syncRoomAudio = pending(
  async (
    _state: MicState | null,
    /** In place of the mode that the state or the room names. */
    _mode?: string,
    _options?: { disableHostModeGate?: boolean },
  ): Promise<void> => {},
)
