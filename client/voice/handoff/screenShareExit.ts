import { getAppBridge } from '@/client/core/bridge/appBridge'
import { keepRenewing } from '@/client/screen-share/renewal'
import { tellShareOver } from '@/client/screen-share/tellShareEnd'
import { onVoiceRoomLeave } from '../session/leaveVoiceRoom'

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

/** Ends the user's share on this computer, whatever the server thinks of it. */
export function dropScreenShare(): void {
  clearPendingScreenShare()
  // The capture ends at once, the room in its own time.
  trtc()?.releaseScreenShareRoom().catch(ignore)
}

/** Ends the user's share for everybody. Answers whether the server has heard at once; never fails. */
export async function endScreenShare(shareRoomId = pendingShare?.roomId): Promise<boolean> {
  dropScreenShare()
  return !shareRoomId || tellShareOver(shareRoomId)
}

/** No share outlives its voice room, neither the own one nor one that is watched. */
export function stopScreenShareForLeave({ onlyHere = false } = {}): void {
  getAppBridge()?.window.closeScreenSharePopup().catch(ignore)
  if (onlyHere) dropScreenShare()
  else void endScreenShare()
}

onVoiceRoomLeave(stopScreenShareForLeave)
