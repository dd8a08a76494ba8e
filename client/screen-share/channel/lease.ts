import { tryOnScopeDispose } from '@vueuse/core'
import { showToast } from '@/client/core/http/toast'
import {
  clearPendingScreenShare,
  setPendingScreenShare,
} from '@/client/voice/handoff/screenShareExit'
import { heartbeatScreenShare, prepareScreenShare } from '../api/screenShareApi'
import { logger, type ScreenShareLease, type ShareState } from './state'

const renewalMs = 600_000
/** After the first and the second try that failed. */
const retryMs = [2000, 5000]

/** The room that the server keeps for the user's share, as long as its lease is renewed. */
export function useShareLease(state: ShareState, refreshActiveShares: () => Promise<void>) {
  const { clubId, lease, localSessionId, ownImUserId, ownSession } = state
  const { ownSurvivingShareRoomId, removeSession, tombstonedShareRooms } = state

  let timer: ReturnType<typeof setTimeout> | undefined
  let isGone = false
  tryOnScopeDispose(() => {
    isGone = true
    clearTimeout(timer)
  })

  /** Whoever leaves the voice room from elsewhere ends the share that is registered. */
  function holdLease(held: ScreenShareLease): void {
    lease.value = held
    setPendingScreenShare(held.room_id, held.source_room_id)
  }

  function dropLease(): void {
    clearTimeout(timer)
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

  function startLeaseHeartbeat(wait = renewalMs, failures = 0): void {
    clearTimeout(timer)
    if (!isGone) timer = setTimeout(renewShareLease, wait, failures)
  }

  async function renewShareLease(failures = 0): Promise<void> {
    const room = lease.value?.room_id
    if (!room) return
    try {
      await heartbeatScreenShare(room)
      if (lease.value?.room_id === room) startLeaseHeartbeat()
    } catch (failure) {
      logger.warn('屏享心跳续租失败', { room, attempt: failures + 1, error: String(failure) })
      if (lease.value?.room_id !== room) return
      const wait = retryMs[failures]
      if (wait) return startLeaseHeartbeat(wait, failures + 1)
      showToast('屏享续租失败，分享可能到期自动结束', 'warning')
      startLeaseHeartbeat()
    }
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
    startLeaseHeartbeat,
    renewShareLease,
    findReusableLease,
    leaseOfSurvivingRoom,
    prepareLease,
  }
}
