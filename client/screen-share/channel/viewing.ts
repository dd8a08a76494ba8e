import { tryOnScopeDispose } from '@vueuse/core'
import { ref, shallowRef, watch } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import {
  getRequestErrorMessage,
  isRefusedByServer,
  type RequestOptions,
} from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { isSameImUser } from '@/client/core/im/ids'
import { onTrtcEvent } from '@/client/core/trtc/client'
import { joinScreenRoom, leaveScreenRoom } from '../api/screenShareApi'
import { useActiveShares } from './activeShares'
import type { useSharePopup } from './popup'
import type { useViewerRosters } from './rosters'
import type { ShareState } from './state'

interface ViewingNeeds {
  rosters: Pick<
    ReturnType<typeof useViewerRosters>,
    'refreshViewersRoster' | 'refreshOwnShareRoster' | 'clearWatchedRoster'
  >
  popup: Pick<ReturnType<typeof useSharePopup>, 'closeOwnPopup' | 'ensureSharePopupClosed'>
  clearExpireWarning: (sessionId?: string) => void
  pauseDeadShare: (shareRoom: string) => void
  reconcileSurvivingShare: () => Promise<void>
}

interface WatchedShare {
  /** The sharer's messaging id. */
  owner: string
  /** The share room. */
  room: string
}

interface RenderStats {
  userId: string
  /** 2: the screen; 0: the camera. */
  streamType: number
  fps: number
  width: number
  height: number
}

const ignore = () => undefined
const trtc = () => getAppBridge()?.trtc

/** The shares of the voice room, and the one that the user watches. */
export function useShareViewing(state: ShareState, needs: ViewingNeeds) {
  const { rosters, popup, clearExpireWarning, pauseDeadShare, reconcileSurvivingShare } = needs
  const { currentViewUserId, popupSessionId, screenShare, viewing } = state
  const viewMode = ref<'panel' | 'card'>('panel')
  const renderStats = shallowRef<Omit<RenderStats, 'streamType'> | null>(null)
  /** The share that the user is on the way to; whoever finds another one here was overtaken. */
  let entering: WatchedShare | undefined
  /** Where the server counts the user among the viewers. */
  let joinedRoom = ''
  /** By room: whoever joins it again waits, or the server would count them out. */
  const leaving = new Map<string, Promise<unknown>>()

  const activeShares = useActiveShares(state, {
    stopViewingOf,
    clearExpireWarning,
    pauseDeadShare,
    reconcileSurvivingShare,
  })

  function wantedShare(): WatchedShare | undefined {
    const owner = currentViewUserId.value
    return entering ?? (owner ? { owner, room: joinedRoom } : undefined)
  }

  async function startViewing(sessionId: string): Promise<void> {
    const session = [...state.sessions.value.values()].find((one) => one.session_id === sessionId)
    const owner = session?.im_user_id?.trim()
    if (!state.isVoiceChannel.value || !owner) return
    if (isSameImUser(owner, state.ownImUserId.value)) return viewOwnShare()
    if (!session?.is_streaming) return showToast('分享者已暂停推流，稍后再试', 'info')

    const share = { owner, room: session.sub_room_id?.trim() ?? '' }
    entering = share
    await popup.ensureSharePopupClosed()
    if (entering !== share) return
    // On the way to another share the user has left the room of the one that still shows.
    const isJoined = joinedRoom === share.room && isSameImUser(owner, currentViewUserId.value)
    const isWatched = viewing.value && isJoined
    if (share.room && !isWatched) {
      if (currentViewUserId.value) clearExpireWarning(state.viewSession.value?.session_id)
      leaveWatched()
      return enter(share)
    }
    entering = undefined
    if (!share.room) return showToast('共享信息未就绪，请稍后重试', 'warning')
    viewMode.value = 'panel'
    await rosters.refreshViewersRoster()
  }

  async function viewOwnShare(): Promise<void> {
    await popup.ensureSharePopupClosed()
    if (wantedShare()) void stopViewing()
    if (!screenShare.sharingLocally.value) return screenShare.openPicker()
    viewMode.value = 'panel'
    screenShare.reopenView()
    await rosters.refreshOwnShareRoster()
  }

  async function enter(share: WatchedShare): Promise<void> {
    const { owner, room } = share
    const isOvertaken = () => entering !== share
    try {
      await leaving.get(room)
      if (isOvertaken()) return
      const { user_sig, sdk_app_id } = await joinScreenRoom(room)
      if (isOvertaken()) return leaveUnwanted(room)
      joinedRoom = room
      const answer = await trtc()?.setScreenShareViewTarget({
        subRoomId: room,
        trtcUserId: owner,
        userSig: user_sig || undefined,
        sdkAppId: sdk_app_id || undefined,
      })
      if (!answer?.success) throw new Error(answer?.error)
    } catch (failure) {
      const isOver = isOvertaken()
      if (!isOver) entering = undefined
      // The server may have let the user in, and only its answer got lost.
      if (!isRefusedByServer(failure)) leaveUnwanted(room)
      if (isOver) return
      if (joinedRoom || currentViewUserId.value) void stopViewing()
      return showToast(getRequestErrorMessage(failure, '进入屏享房间失败'), 'error')
    }
    if (isOvertaken()) return
    entering = undefined
    currentViewUserId.value = owner
    viewMode.value = 'panel'
    screenShare.reopenView()
    await rosters.refreshViewersRoster()
  }

  /** A place among the viewers on which nobody sits, unless the user has gone there since. */
  function leaveUnwanted(room: string): void {
    const wanted = [joinedRoom, entering?.room, popupSessionId.value]
    if (!wanted.includes(room)) leaveRoom(room, { silent: true })
  }

  /** Before another share: the picture stays until the next one comes. */
  function leaveWatched(): void {
    renderStats.value = null
    rosters.clearWatchedRoster()
    leaveJoinedRoom()
  }

  function leaveJoinedRoom(): void {
    if (joinedRoom) leaveRoom(joinedRoom)
    joinedRoom = ''
  }

  function leaveRoom(room: string, options?: RequestOptions): void {
    leaving.set(room, leaveScreenRoom(room, options).catch(ignore))
  }

  async function endWatch(): Promise<void> {
    leaveWatched()
    entering = undefined
    currentViewUserId.value = null
    viewMode.value = 'panel'
    await popup.closeOwnPopup()
  }

  /** Never fails. */
  async function stopViewing(): Promise<void> {
    const ended = endWatch()
    screenShare.closeView()
    await Promise.all([ended, trtc()?.setScreenShareViewTarget(null).catch(ignore)])
  }

  /** Also when the user is only on the way to that sharer. */
  function stopViewingOf(imUserId: unknown): void {
    if (isSameImUser(wantedShare()?.owner, imUserId)) void stopViewing()
  }

  /** The small window has gone: without it, does anybody still see the share? */
  async function leaveUnseen(): Promise<void> {
    if (viewing.value || wantedShare()) return
    leaveJoinedRoom()
    await trtc()?.setScreenShareViewTarget(null).catch(ignore)
  }

  watch(
    () => screenShare.state.value.phase,
    (phase) => {
      if (phase !== 'idle' || !wantedShare() || screenShare.publisherTornDown.value) return
      if (entering) screenShare.reopenView()
      else void stopViewing()
    },
  )
  // With the own share the view closes, though it may show another one.
  watch(screenShare.publisherTornDown, (isTornDown) => {
    if (isTornDown && wantedShare()) screenShare.reopenView()
    screenShare.publisherTornDown.value = false
  })

  const stopListening = onTrtcEvent(({ type, data }) => {
    if (type !== 'screenShareRenderStats') return
    const { streamType, ...stats } = data as RenderStats
    if (streamType === 2) renderStats.value = stats
  })
  tryOnScopeDispose(() => {
    stopListening()
    entering = undefined
    if (!popupSessionId.value) leaveJoinedRoom()
  })

  return {
    ...activeShares,
    viewMode,
    renderStats,
    startViewing,
    stopViewing,
    stopViewingOf,
    leaveUnseen,
    leaveUnwanted,
    viewAsCard(): void {
      if (viewing.value) viewMode.value = 'card'
    },
    viewAsPanel(): void {
      if (viewing.value) viewMode.value = 'panel'
    },
    /** Another voice room: leaves the watched share, without a word to the engine about its view. */
    resetViewing: endWatch,
  }
}
