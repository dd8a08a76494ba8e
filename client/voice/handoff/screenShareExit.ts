import { pending } from '@/client/core/pending'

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

export const isScreenShareActive = pending(async (): Promise<boolean> => false)

/** Ends the user's share before a room is left; never fails. The capture stops too, unless told. */
export const stopScreenShareForLeave = pending(
  async (_options?: { stopCapture?: boolean }): Promise<void> => {},
)
