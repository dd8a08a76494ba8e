import { tryOnScopeDispose, useTimeoutFn } from '@vueuse/core'
import { watch } from 'vue'
import { setPendingScreenShare } from '@/client/voice/handoff/screenShareExit'
import type { ActiveScreenShare } from '../api/records'
import { getActiveScreenShares } from '../api/screenShareApi'
import type { ShareState } from './state'

const burstPauseMs = 1200
const reconcileAfterMs = 1000

interface ActiveSharesNeeds {
  stopViewingOf: (imUserId: unknown) => void
  clearExpireWarning: (sessionId?: string) => void
  /** Once, a second after the list was first read. */
  reconcileSurvivingShare: () => Promise<void>
}

/** The voice room's shares, as the server lists them. */
export function useActiveShares(state: ShareState, needs: ActiveSharesNeeds) {
  const { activeRoomId, isVoiceChannel, sessions, ownSession, screenShare } = state
  let asked = 0
  /** The newest request that was answered: answers to earlier ones come too late. */
  let answered = 0
  tryOnScopeDispose(() => {
    answered = Number.POSITIVE_INFINITY
  })

  let isReconciled = false
  const reconcile = useTimeoutFn(() => needs.reconcileSurvivingShare(), reconcileAfterMs, {
    immediate: false,
  })

  /** Never fails. */
  async function refreshActiveShares(): Promise<void> {
    const room = activeRoomId.value
    if (!isVoiceChannel.value || !room) return
    const own = ++asked
    const shares = await getActiveScreenShares(room).catch(() => undefined)
    if (!shares || own < answered || room !== activeRoomId.value) return
    answered = own

    const isElsewhere = ownSession.value && Number(ownSession.value.room_id) !== room
    if (isElsewhere && !state.lease.value && !state.localSessionId.value) {
      state.removeSession(state.ownImUserId.value)
    }
    // The user's closed room stays in the server's list for a moment.
    const listed = shares.filter(({ room_id }) => !state.tombstonedShareRooms.has(room_id))
    for (const share of listed) putShare(share, room)
    removeUnlisted(listed)

    if (!isReconciled) reconcile.start()
    isReconciled = true
  }

  function putShare(share: ActiveScreenShare, voiceRoom: number): void {
    const { room_id, uid, im_user_id, start_time, cover_url, package_type } = share
    const isOwn = state.isOwnShareRecord({ im_user_id })
    if (isOwn) setPendingScreenShare(room_id, voiceRoom)
    const wasStreaming = isOwn
      ? screenShare.sharingLocally.value
      : (state.sessionOf(im_user_id)?.is_streaming ?? true)
    state.putSession({
      session_id: room_id,
      sub_room_id: room_id,
      room_id: voiceRoom,
      uid,
      im_user_id,
      status: 'active',
      started_at: start_time || undefined,
      viewers_count: Math.max(1, share.online_count + 1),
      thumbnail_url: cover_url || null,
      is_streaming: share.is_streaming ?? wasStreaming,
      package_type: package_type || undefined,
    })
  }

  function removeUnlisted(listed: ActiveScreenShare[]): void {
    const seen = new Set(listed.map(({ im_user_id }) => im_user_id))
    for (const [owner, { session_id, sub_room_id }] of sessions.value) {
      const isOwnRunning = owner === state.ownImUserId.value && screenShare.sharingLocally.value
      // Without a share room the list can't know it.
      if (seen.has(owner) || isOwnRunning || !sub_room_id) continue
      needs.stopViewingOf(owner)
      needs.clearExpireWarning(session_id)
      state.removeSession(owner)
    }
  }

  /** Once a burst of signals is over. */
  const { start: scheduleActiveSharesRefresh } = useTimeoutFn(refreshActiveShares, burstPauseMs, {
    immediate: false,
  })
  watch([activeRoomId, isVoiceChannel], refreshActiveShares, { immediate: true })

  return { refreshActiveShares, scheduleActiveSharesRefresh }
}
