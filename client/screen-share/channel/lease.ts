import {
  clearPendingScreenShare,
  setPendingScreenShare,
} from '@/client/voice/handoff/screenShareExit'
import { prepareScreenShare } from '../api/screenShareApi'
import { forgetShareEnd } from '../tellShareEnd'
import type { ScreenShareLease, ShareState } from './state'

/** The room that the server keeps for the user's share, as long as its lease is renewed. */
export function useShareLease(state: ShareState, refreshActiveShares: () => Promise<void>) {
  const { clubId, lease, localSessionId, ownImUserId, ownSession } = state
  const { ownSurvivingShareRoomId, removeSession, tombstonedShareRooms } = state

  /** The share goes on in this room, and is looked after on every page. */
  function holdLease(held: ScreenShareLease): void {
    lease.value = held
    forgetShareEnd(held.room_id)
    setPendingScreenShare(held.room_id, held.source_room_id)
  }

  function dropLease(): void {
    lease.value = null
    clearPendingScreenShare()
  }

  /** A share room of the user's is over, whatever a late list says; a newer one stays as it is. */
  function buryRoom(room: string): void {
    if (ownSession.value?.session_id === room) removeSession(ownImUserId.value)
    if (localSessionId.value === room) localSessionId.value = null
    if (lease.value?.room_id === room) dropLease()
    clearPendingScreenShare(room)
    tombstonedShareRooms.add(room)
  }

  /** A room that the user holds already costs no quota. */
  async function findReusableLease(source_room_id: number): Promise<ScreenShareLease | undefined> {
    if (lease.value?.source_room_id === source_room_id) return lease.value
    if (lease.value) dropLease()
    if (!ownSurvivingShareRoomId.value) await refreshActiveShares()
    return leaseOfSurvivingRoom(source_room_id)
  }

  function leaseOfSurvivingRoom(source_room_id: number): ScreenShareLease | undefined {
    const room_id = ownSurvivingShareRoomId.value
    const unneeded = { user_sig: '', sdk_app_id: 0, snapshot: null, needsConfirm: false }
    return room_id ? { room_id, source_room_id, ...unneeded } : undefined
  }

  async function prepareLease(source_room_id: number): Promise<ScreenShareLease> {
    const snapshot = await prepareScreenShare({ club_id: clubId.value, source_room_id })
    const { room_id, user_sig, sdk_app_id } = snapshot
    return { room_id, user_sig, sdk_app_id, snapshot, needsConfirm: true, source_room_id }
  }

  return {
    holdLease,
    dropLease,
    buryRoom,
    findReusableLease,
    leaseOfSurvivingRoom,
    prepareLease,
  }
}
