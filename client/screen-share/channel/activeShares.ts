import { tryOnScopeDispose, useTimeoutFn } from '@vueuse/core'
import { watch } from 'vue'
import { onFailedChange } from '@/client/core/http/failedChange'
import { withRetries } from '@/client/core/http/keepTrying'
import { onImBackOnline } from '@/client/core/im/store'
import { isCapturingScreen, setPendingScreenShare } from '@/client/voice/handoff/screenShareExit'
import type { ActiveScreenShare } from '../api/records'
import { getActiveScreenShares } from '../api/screenShareApi'
import { type ShareState, warn } from './state'

const burstPauseMs = 1200
const reconcileAfterMs = 1000

interface ActiveSharesNeeds {
  stopViewingOf: (imUserId: unknown) => void
  clearExpireWarning: (sessionId?: string) => void
  /** The server takes the own share in that room for a running one. */
  pauseDeadShare: (shareRoom: string) => void
  /** A second after the list was read. */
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

  const reconcile = useTimeoutFn(() => needs.reconcileSurvivingShare(), reconcileAfterMs, {
    immediate: false,
  })

  // Whoever is back in the room without its list wouldn't see that they still share.
  const load = withRetries(
    readList,
    (room) => room === activeRoomId.value && answered < Number.POSITIVE_INFINITY,
    warn('屏享列表刷新失败'),
  )
  /** Never fails. */
  async function refreshActiveShares(): Promise<void> {
    if (isVoiceChannel.value && activeRoomId.value) await load(activeRoomId.value)
  }

  async function readList(room: number): Promise<void> {
    const own = ++asked
    const shares = await readShares(room)
    if (own < answered || room !== activeRoomId.value) return
    answered = own

    const isElsewhere = ownSession.value && Number(ownSession.value.room_id) !== room
    if (isElsewhere && !state.lease.value && !state.localSessionId.value) {
      state.removeSession(state.ownImUserId.value)
    }
    for (const share of shares) putShare(share, room)
    removeUnlisted(shares)

    reconcile.start()
  }

  /** Whether the own share runs, the engine knows better than the server. */
  async function readShares(room: number): Promise<ActiveScreenShare[]> {
    const listed = await getActiveScreenShares(room, { silent: true })
    // The user's closed room stays in the server's list for a moment.
    const shares = listed.filter(({ room_id }) => !state.tombstonedShareRooms.has(room_id))
    const own = shares.find(state.isOwnShareRecord)
    if (!own) return shares
    const is_streaming = await isCapturingScreen()
    if (own.is_streaming && !is_streaming) needs.pauseDeadShare(own.room_id)
    return shares.map((share) => (share === own ? { ...own, is_streaming } : share))
  }

  function putShare(share: ActiveScreenShare, voiceRoom: number): void {
    const { room_id, uid, im_user_id, start_time, cover_url, package_type } = share
    if (state.isOwnShareRecord(share)) setPendingScreenShare(room_id, voiceRoom)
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
      is_streaming: share.is_streaming ?? state.sessionOf(im_user_id)?.is_streaming ?? true,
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
  onFailedChange(['/screen/'], refreshActiveShares)
  // Shares may have begun or ended while nobody could tell.
  tryOnScopeDispose(onImBackOnline(refreshActiveShares))

  return { refreshActiveShares, scheduleActiveSharesRefresh }
}
