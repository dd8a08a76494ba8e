import type { ScreenShareState, TrtcState } from '../ipc/TrtcIpc'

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

/** While nobody shares a screen. */
export const idleScreenShareState: Readonly<ScreenShareState> = {
  phase: 'idle',
  ownerUserId: null,
  local: false,
  systemAudio: false,
  startedAt: null,
  remoteOwnerUserIds: [],
  remoteCameraUserIds: [],
  localCameraActive: false,
}
