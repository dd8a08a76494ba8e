import type { TrtcState } from '../ipc/TrtcIpc'

/** The media engine before anybody has signed in. */
export const idleTrtcState: Readonly<TrtcState> = {
  phase: 'idle',
  initialized: false,
  inRoom: false,
  sdkAppId: null,
  userId: null,
  room: null,
  lastError: null,
}
