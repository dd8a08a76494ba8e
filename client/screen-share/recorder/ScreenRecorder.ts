import { pending } from '@/client/core/pending'

export interface ScreenRecorderStatus {
  state: 'idle' | 'starting' | 'recording' | 'stopping'
  elapsedSeconds: number
  lastSavedPath: string | null
  lastError: string | null
  /** The source gave no sound. */
  audioDowngraded: boolean
}

const status: ScreenRecorderStatus = {
  state: 'idle',
  elapsedSeconds: 0,
  lastSavedPath: null,
  lastError: null,
  audioDowngraded: false,
}

/** Records what the user shares into a file of their own. */
export const screenRecorder = pending({
  /** Changes in place. */
  status,
  /** The listener reads `status`. Answers how to stop listening. */
  subscribe: (_listener: () => void) => (): void => {},
  /** Fails with an error whose text can be shown. */
  async start(_options?: { dir?: string }): Promise<void> {},
  stop(): void {},
})
