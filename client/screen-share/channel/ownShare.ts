import { tryOnScopeDispose } from '@vueuse/core'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import { sendGroupCustomMessage } from '@/client/core/im/client'
import { singleFlight } from '@/client/core/session/singleFlight'
import { useUserStore } from '@/client/core/stores/user'
import { buildVoiceRoomSignal, ScreenShareEventType } from '@/client/core/trtc/screenShareSignals'
import {
  clearPendingScreenShare,
  getPendingScreenShare,
  tellShareOver,
  tellSharePaused,
} from '@/client/voice/handoff/screenShareExit'
import { refreshSeats } from '@/client/voice/session/micState'
import type { ScreenShareSession } from '../api/records'
import { forceStopScreenRoom } from '../api/screenShareApi'
import type { useShareExpiry } from './expiry'
import type { useShareLease } from './lease'
import { stopRecording } from './recording'
import { followShareWithoutPage, handShareToPage } from './shareWithoutPage'
import { logger, type ShareState, warn } from './state'
import type { useShareSubmit } from './submit'

interface OwnShareNeeds {
  leases: ReturnType<typeof useShareLease>
  submits: ReturnType<typeof useShareSubmit>
  clearExpireWarning: ReturnType<typeof useShareExpiry>['clearExpireWarning']
  forgetOwnViewers: () => void
  refreshActiveShares: () => Promise<void>
  closeOwnPopup: () => Promise<void>
}

/** What the server is told when the user keeps the room, to go on there; by why the share ended. */
const pauseReasons = new Map([
  ['user_stop', 'paused'],
  ['capture_failed', 'capture_failed'],
  ['capture_ended', 'capture_ended'],
])

const ignore = () => undefined

/** How the user's own share ends, and who is told. */
export function useOwnShare(state: ShareState, needs: OwnShareNeeds) {
  const { lease, localSessionId, ownImUserId, ownSession, ownSurvivingShareRoomId, screenShare } =
    state
  const { leases, submits, refreshActiveShares } = needs
  let paused: Promise<unknown> = Promise.resolve()
  handShareToPage()
  tryOnScopeDispose(() => {
    if (screenShare.sharingLocally.value) followShareWithoutPage()
  })

  /** Whoever takes the share out of the register tells the server more than a pause. */
  async function stopSilently(reason?: string): Promise<void> {
    clearPendingScreenShare()
    if (screenShare.sharingLocally.value) await screenShare.stopShare(reason)
  }

  const serverRoomId = () => lease.value?.room_id ?? ''
  const ownRoom = () => serverRoomId() || ownSurvivingShareRoomId.value

  function afterLocalStopped(reason: string): void {
    const session_id = localSessionId.value
    stopRecording()
    // The floating window says that the screen is shared.
    refreshSeats()
    localSessionId.value = null
    needs.forgetOwnViewers()
    if (session_id && ownSession.value?.session_id === session_id) {
      state.pauseSession(ownImUserId.value)
    }
    // A start that fails may try again; one that the user has ended puts the server right itself.
    if (reason !== 'capture_failed') submits.giveUpSubmit()
    const share = getPendingScreenShare()
    if (!share || submits.submitPending.value) return

    const pauseReason = pauseReasons.get(reason)
    if (pauseReason) paused = tellSharePaused(share.roomId, pauseReason)
    else if (session_id) void broadcastStop(session_id, reason)
  }

  async function broadcastStop(session_id: string, reason: string): Promise<void> {
    const groupId = state.getImGroupId().trim()
    const room_id = state.activeRoomId.value
    if (!groupId || !room_id) return
    const uid = useUserStore().profile?.uid ?? ''
    const data = { room_id, session_id, uid, im_user_id: ownImUserId.value, reason }
    const signal = buildVoiceRoomSignal(ScreenShareEventType.STOP, data)
    await sendGroupCustomMessage(groupId, signal, true).catch(warn('屏享信令广播失败'))
  }

  /** The share state may be reset as soon as this has been called. */
  const closeRoom = singleFlight(async (): Promise<void> => {
    let room = ownRoom()
    submits.giveUpSubmit()
    if (!room) {
      await refreshActiveShares()
      room = ownRoom()
    }
    // It may show somebody else's.
    if (state.popupSessionId.value === room) await needs.closeOwnPopup()
    await stopSilently()
    await getAppBridge()?.trtc.releaseScreenShareRoom().catch(ignore)
    if (!room) {
      logger.warn('关闭屏享未取得服务端房号，仅执行本地/IM 清理', { imUserId: ownImUserId.value })
      state.removeSession(ownImUserId.value)
      return
    }
    await tellShareOver(room)
    needs.clearExpireWarning(room)
    leases.buryRoom(room)
    // Whoever was put out of the room has been told more than this.
    if (state.roomInfo.value) showToast('已关闭屏享，屏享列表已刷新', 'success')
    await refreshActiveShares()
  })

  /** A manager ends somebody's share. */
  async function forceStop(session: ScreenShareSession | null | undefined): Promise<void> {
    if (!state.canManageChannel.value || !session?.im_user_id) return
    if (state.isOwnShareRecord(session)) return closeRoom()
    const room = session.sub_room_id?.trim()
    if (!room) return showToast('共享信息未就绪，请稍后重试', 'warning')
    await attempt(forceStopScreenRoom(room), { done: '已强制结束该屏享', failed: '强制结束失败' })
  }

  /** Signals that were missed come late, when the user may share in another room. */
  const isAboutOlderRoom = (room: string) =>
    room !== '' && serverRoomId() !== '' && serverRoomId() !== room

  /**
   * "screen_share_stop" about the user's own share, from somebody who may say so. Answers false when
   * the user doesn't share: then only the card changes, as with anybody's share.
   */
  async function stoppedByServer(shareRoomId: string, reason: string): Promise<boolean> {
    if (isAboutOlderRoom(shareRoomId)) return true
    if (!screenShare.sharingLocally.value) return false
    // The echo of an own pause: the user has gone on since.
    if ([...pauseReasons.values()].includes(reason)) return true
    await screenShare.stopShare(reason === 'force_stopped' ? reason : 'capture_ended')
    return true
  }

  /** "screen_share_close" about the user's own share, from somebody who may say so. */
  async function closedByServer(shareRoomId: string): Promise<void> {
    const isOlder = isAboutOlderRoom(shareRoomId)
    if (serverRoomId() && !isOlder) submits.giveUpSubmit()
    leases.buryRoom(shareRoomId || ownRoom())
    if (!isOlder) await stopSilently('capture_ended')
  }

  /** The server has not heard of its end, or has dealt too late with its start. */
  function pauseDeadShare(room: string): void {
    if (!submits.submitPending.value) paused = tellSharePaused(room, 'capture_ended')
  }

  /** A share that the engine still runs, of a page that was left or loaded again. */
  async function reconcileSurvivingShare(): Promise<void> {
    const isUnknown = () =>
      state.isOnAir.value && !localSessionId.value && !submits.submitPending.value
    if (!isUnknown()) return
    await refreshActiveShares()
    if (!isUnknown()) return
    const kept = leases.leaseOfSurvivingRoom(state.activeRoomId.value)
    if (!kept) {
      logger.info('刷新残存共享收敛：服务端房间已不存在，停止本地采集')
      return stopSilently()
    }
    logger.info('刷新后收编服务端存续的屏享房间', { room: kept.room_id })
    localSessionId.value = kept.room_id
    leases.holdLease(kept)
  }

  return {
    /** The server takes what it hears last for true: the next share waits for the end of this one. */
    untilOver: () => Promise.all([paused, closeRoom.settled()]),
    stopSilently,
    ownRoom,
    afterLocalStopped,
    closeRoom,
    forceStop,
    stoppedByServer,
    closedByServer,
    pauseDeadShare,
    reconcileSurvivingShare,
  }
}
