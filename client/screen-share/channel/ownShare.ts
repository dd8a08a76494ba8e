import { tryOnScopeDispose } from '@vueuse/core'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import { sendGroupCustomMessage } from '@/client/core/im/client'
import { singleFlight } from '@/client/core/session/singleFlight'
import { useUserStore } from '@/client/core/stores/user'
import { buildVoiceRoomSignal, ScreenShareEventType } from '@/client/core/trtc/screenShareSignals'
import {
  dropScreenShare,
  endScreenShare,
  getPendingScreenShare,
} from '@/client/voice/handoff/screenShareExit'
import type { ScreenShareSession } from '../api/records'
import { forceStopScreenRoom, resumeScreenShare } from '../api/screenShareApi'
import { isPauseReason, tellSharePaused, untilShareEndsAreTold } from '../tellShareEnd'
import { tellWhyOver, type useShareExpiry } from './expiry'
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
}

const ignore = () => undefined

/** How the user's own share ends, and who is told. */
export function useOwnShare(state: ShareState, needs: OwnShareNeeds) {
  const { lease, localSessionId, ownImUserId, ownSession, ownSurvivingShareRoomId, screenShare } =
    state
  const { leases, submits, refreshActiveShares } = needs
  handShareToPage()
  tryOnScopeDispose(() => followShareWithoutPage(screenShare.sharingLocally.value))

  const serverRoomId = () => lease.value?.room_id ?? ''
  const ownRoom = () =>
    serverRoomId() || ownSurvivingShareRoomId.value || (getPendingScreenShare()?.roomId ?? '')

  function afterLocalStopped(reason: string): void {
    const session_id = localSessionId.value
    stopRecording()
    localSessionId.value = null
    needs.forgetOwnViewers()
    if (session_id && ownSession.value?.session_id === session_id) {
      state.pauseSession(ownImUserId.value)
    }
    // A start that fails may try again; one that the user has ended puts the server right itself.
    if (reason !== 'capture_failed') submits.giveUpSubmit()
    const share = getPendingScreenShare()
    if (!share || submits.submitPending.value) return

    const pauseReason = reason === 'user_stop' ? 'paused' : reason
    if (isPauseReason(pauseReason)) void tellSharePaused(share.roomId, pauseReason)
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

  const closeRoom = singleFlight(async ({ byManager = false } = {}): Promise<void> => {
    let room = ownRoom()
    submits.giveUpSubmit()
    if (!room) {
      await refreshActiveShares()
      room = ownRoom()
    }
    const isHeard = await endScreenShare(room)
    if (!room) {
      logger.warn('关闭屏享未取得服务端房号，仅执行本地/IM 清理', { imUserId: ownImUserId.value })
      state.removeSession(ownImUserId.value)
      return
    }
    needs.clearExpireWarning(room)
    leases.buryRoom(room)
    if (byManager) tellWhyOver({ byManager })
    else if (isHeard) showToast('已关闭屏享，屏享列表已刷新', 'success')
    else showToast('屏享已停止，网络恢复后会通知其他成员', 'warning')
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
    if (isPauseReason(reason)) {
      // An own pause, and the user has gone on since. If the server heard it last, others see nothing.
      const room = serverRoomId()
      if (room && !submits.submitPending.value)
        resumeScreenShare(room, { silent: true }).catch(ignore)
      return true
    }
    await screenShare.stopShare(reason === 'force_stopped' ? reason : 'capture_ended')
    return true
  }

  /** "screen_share_close" about the user's own share, from somebody who may say so. */
  function closedByServer(shareRoomId: string): void {
    const isOlder = isAboutOlderRoom(shareRoomId)
    if (serverRoomId() && !isOlder) submits.giveUpSubmit()
    leases.buryRoom(shareRoomId || ownRoom())
    if (isOlder) return
    // Whoever has ended it himself shares no more when the server says so.
    if (screenShare.sharingLocally.value) tellWhyOver()
    dropScreenShare()
  }

  /** The server has not heard of its end, or has dealt too late with its start. */
  function pauseDeadShare(room: string): void {
    if (!submits.submitPending.value) void tellSharePaused(room, 'capture_ended')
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
      return dropScreenShare()
    }
    logger.info('刷新后收编服务端存续的屏享房间', { room: kept.room_id })
    localSessionId.value = kept.room_id
    leases.holdLease(kept)
  }

  /** The list of its shares may still name the own one when the user comes back. */
  function forgetRoom(): void {
    const room = ownRoom()
    if (room) leases.buryRoom(room)
    state.sessions.value = new Map()
    needs.forgetOwnViewers()
  }

  return {
    forgetRoom,
    untilOver: () => Promise.all([closeRoom.settled(), untilShareEndsAreTold()]),
    afterLocalStopped,
    closeRoom,
    forceStop,
    stoppedByServer,
    closedByServer,
    pauseDeadShare,
    reconcileSurvivingShare,
  }
}
