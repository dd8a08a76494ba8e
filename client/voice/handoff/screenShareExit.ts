import { getAppBridge } from '@/client/core/bridge/appBridge'
import { stopScreenShareSession } from '@/client/screen-share/api/screenShareApi'

/** The user's own share, from the moment it is asked for until it is given up. */
export interface PendingScreenShare {
  /** The room of the share itself. */
  roomId: string
  /** The voice room in which it is shown. */
  sourceRoomId: number
}

let pendingShare: PendingScreenShare | undefined

export function setPendingScreenShare(shareRoomId: string, sourceRoomId: number): void {
  const roomId = shareRoomId.trim()
  if (roomId) pendingShare = { roomId, sourceRoomId }
}

export const getPendingScreenShare = (): PendingScreenShare | undefined => pendingShare

/** With a room, only the share in that room. */
export function clearPendingScreenShare(shareRoomId?: string): void {
  if (shareRoomId === undefined || shareRoomId.trim() === pendingShare?.roomId) {
    pendingShare = undefined
  }
}

const trtc = () => getAppBridge()?.trtc
const ignore = () => undefined

export async function isCapturingScreen(): Promise<boolean> {
  const state = await trtc()?.getScreenShareState().catch(ignore)
  return Boolean(state?.local) && ['starting', 'sharing'].includes(state?.phase ?? '')
}

export const isScreenShareActive = async (): Promise<boolean> =>
  pendingShare !== undefined || (await isCapturingScreen())

/** Ends the user's share before a room is left; never fails. The capture stops too, unless told. */
export async function stopScreenShareForLeave({ stopCapture = true } = {}): Promise<void> {
  const shareRoomId = pendingShare?.roomId
  clearPendingScreenShare()
  await getAppBridge()?.window.closeScreenSharePopup().catch(ignore)
  if (stopCapture && (await isCapturingScreen())) await trtc()?.stopScreenShare().catch(ignore)
  // Neither is waited for: until the room is left, everybody in it hears the user.
  trtc()?.releaseScreenShareRoom().catch(ignore)
  if (shareRoomId) stopScreenShareSession(shareRoomId, 'user_stop', { silent: true }).catch(ignore)
}
