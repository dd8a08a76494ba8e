import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getAuthToken, isRefusedByServer } from '@/client/core/http/request'
import { keepTrying } from '@/client/core/session/keepTrying'
import { pauseScreenShare, stopScreenShareSession } from '@/client/screen-share/api/screenShareApi'
import { keepRenewing } from '@/client/screen-share/renewal'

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
  keepRenewing(pendingShare?.roomId)
}

export const getPendingScreenShare = (): PendingScreenShare | undefined => pendingShare

/** With a room, only the share in that room. */
export function clearPendingScreenShare(shareRoomId?: string): void {
  if (shareRoomId === undefined || shareRoomId.trim() === pendingShare?.roomId) {
    pendingShare = undefined
  }
  keepRenewing(pendingShare?.roomId)
}

const trtc = () => getAppBridge()?.trtc
const ignore = () => undefined

export async function isCapturingScreen(): Promise<boolean> {
  const state = await trtc()?.getScreenShareState().catch(ignore)
  return Boolean(state?.local) && ['starting', 'sharing'].includes(state?.phase ?? '')
}

export const isScreenShareActive = async (): Promise<boolean> =>
  pendingShare !== undefined || (await isCapturingScreen())

/**
 * Others wait for the picture of a share until the server has heard of its end, so it is told again
 * and again for as long as it's true. Resolves after the first try; never fails.
 */
async function untilHeard(tell: () => Promise<unknown>, isTrue = async () => true): Promise<void> {
  const token = getAuthToken()
  const isSignedIn = () => getAuthToken() === token
  async function tryToTell(): Promise<void> {
    try {
      await tell()
    } catch (failure) {
      if (!isRefusedByServer(failure)) throw failure
    }
  }
  const tellAgain = async () => (await isTrue()) && tryToTell()
  await tryToTell().catch(() => void keepTrying(tellAgain, isSignedIn, 2000))
}

const silent = { silent: true }

/** Nothing is captured any more, and the user keeps the room to go on there. */
export const tellSharePaused = (room: string, reason?: string): Promise<void> =>
  untilHeard(
    () => pauseScreenShare(room, reason, silent),
    async () => !(await isCapturingScreen()),
  )

export const tellShareOver = (room: string): Promise<void> =>
  untilHeard(
    () => stopScreenShareSession(room, undefined, silent),
    // The user may have gone on in the same room.
    async () => pendingShare?.roomId !== room,
  )

/** Ends the user's share before a room is left; never fails. The capture stops too, unless told. */
export async function stopScreenShareForLeave({ stopCapture = true } = {}): Promise<void> {
  const shareRoomId = pendingShare?.roomId
  clearPendingScreenShare()
  await getAppBridge()?.window.closeScreenSharePopup().catch(ignore)
  if (stopCapture && (await isCapturingScreen())) await trtc()?.stopScreenShare().catch(ignore)
  // Neither is waited for: until the room is left, everybody in it hears the user.
  trtc()?.releaseScreenShareRoom().catch(ignore)
  if (shareRoomId) void tellShareOver(shareRoomId)
}
