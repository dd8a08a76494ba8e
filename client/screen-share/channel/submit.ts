import { computed, shallowRef } from 'vue'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { singleFlight } from '@/client/core/session/singleFlight'
import { useUserStore } from '@/client/core/stores/user'
import { onVoiceRoomLeave } from '@/client/voice/session/leaveVoiceRoom'
import type { ScreenShareStartRequest } from '@/shared/ipc/TrtcIpc'
import type { ScreenSharePickerChoice } from '../api/records'
import { confirmScreenShare, resumeScreenShare } from '../api/screenShareApi'
import { tellShareOver, tellSharePaused } from '../tellShareEnd'
import type { useShareLease } from './lease'
import type { usePackageInfo } from './packageInfo'
import type { useShareRecording } from './recording'
import { logger, type ScreenShareLease, type ShareState } from './state'

interface SubmitNeeds {
  leases: ReturnType<typeof useShareLease>
  packages: ReturnType<typeof usePackageInfo>
  recording: ReturnType<typeof useShareRecording>
  forgetOwnViewers: () => void
  untilOver: () => Promise<unknown>
  refreshActiveShares: () => Promise<void>
}

/** One press on the picker's button, until the share runs or has failed. */
interface Submit {
  voiceRoomId: number
  /** Until the user stops or closes the share, or leaves its voice room. */
  isWanted: boolean
}

/** A page that has gone may still be starting a share: the next one waits for it. */
const submit = shallowRef<Submit>()

/** The server keeps a share of the user's that this page doesn't know. */
const isConflict = (failure: string) => /已有|进行中|存在/.test(failure)

/** Brings the user's screen on air. */
export function useShareSubmit(state: ShareState, needs: SubmitNeeds) {
  const { isOnAir, lease, localSessionId, ownImUserId, ownSurvivingShareRoomId, screenShare } =
    state
  const { leases, packages, recording, forgetOwnViewers, refreshActiveShares } = needs

  /** The share button; the picker may take a while to come. */
  const entryClick = singleFlight(async (): Promise<void> => {
    if (!state.isVoiceChannel.value) return
    if (!state.canShare.value) return tellRevoked()
    await packages.refreshPackageInfo()
    await screenShare.openPicker()
  })

  const tellRevoked = () => showToast('你已被管理员撤销本频道屏幕共享权限', 'warning')

  async function submitFromPicker({
    recordEnabled = false,
    recordDir = '',
    ...request
  }: ScreenSharePickerChoice): Promise<void> {
    const voiceRoomId = state.activeRoomId.value
    if (!voiceRoomId || submit.value) return
    if (screenShare.sharingLocally.value) {
      if (await screenShare.switchSource(request)) showToast('已切换共享内容', 'success')
      return
    }
    if (!ownImUserId.value) return showToast('未获取到 IM 身份，无法发起屏幕共享', 'error')
    if (!state.canShare.value) return tellRevoked()

    const own = { voiceRoomId, isWanted: true }
    submit.value = own
    const stopListening = onVoiceRoomLeave(giveUpSubmit)
    await needs.untilOver()
    const isSharing = await start(own, request)
    stopListening()
    submit.value = undefined
    if (!isSharing) return
    recording.keepRecordConfig({ enabled: recordEnabled, dir: recordDir })
    if (recordEnabled) void recording.startShareRecording()
  }

  /** Answers whether the share runs. Before the user hears of a failure, another room is tried. */
  async function start(
    own: Submit,
    request: ScreenShareStartRequest,
    mayFindRoom = true,
  ): Promise<boolean> {
    const reused = await leases.findReusableLease(own.voiceRoomId)
    const failure = own.isWanted && (await startIn(reused, own, request))
    if (!own.isWanted || !failure) return own.isWanted

    if (reused) {
      const staleRoom = reused.room_id
      logger.warn('复用房间启动失败，墓碑并重建新房间重试', { staleRoom })
      showToast('屏享启动失败，正在使用新房间重试', 'info')
      // While the server keeps it, the user gets no other.
      await endRoom(staleRoom)
      return start(own, request, false)
    }
    if (mayFindRoom && isConflict(failure)) {
      await refreshActiveShares()
      const room = ownSurvivingShareRoomId.value
      if (room) {
        logger.warn('confirm 被拒后自愈：复用服务端存续房间重推', { room })
        return start(own, request, false)
      }
    }
    if (own.isWanted) showToast(failure, 'error')
    return false
  }

  /** Answers why the share didn't come about; nothing when it runs, or isn't wanted any more. */
  async function startIn(
    reused: ScreenShareLease | undefined,
    own: Submit,
    request: ScreenShareStartRequest,
  ): Promise<string> {
    try {
      const room = reused ?? (await leases.prepareLease(own.voiceRoomId))
      if (own.isWanted) {
        leases.holdLease(room)
        await screenShare.startShare({
          ...request,
          subRoomId: room.room_id,
          userSig: room.user_sig || undefined,
          sdkAppId: room.sdk_app_id || undefined,
        })
      }
      if (!own.isWanted) await takeBack(room)
      if (!own.isWanted || isOnAir.value) return ''
      leases.dropLease()
      // The server may have confirmed it: its answer got lost, or the capture ended meanwhile.
      void tellSharePaused(room.room_id, 'capture_failed')
      return screenShare.lastStartError.value || '屏幕共享启动失败'
    } catch (failure) {
      return getRequestErrorMessage(failure, '屏幕共享服务暂不可用，请稍后重试')
    }
  }

  /** However late the server has answered: nobody shall see a share that its user gave up. */
  async function takeBack({ room_id, needsConfirm }: ScreenShareLease): Promise<void> {
    if (state.tombstonedShareRooms.has(room_id)) return
    if (needsConfirm) await endRoom(room_id)
    else await tellSharePaused(room_id)
  }

  async function endRoom(room: string): Promise<void> {
    leases.buryRoom(room)
    await tellShareOver(room)
  }

  /** The capture runs; when this fails, it ends again. */
  async function afterLocalStarted(): Promise<void> {
    const own = submit.value
    const room = lease.value
    if (!own?.isWanted || !room) throw new Error()
    const { room_id, needsConfirm, snapshot } = room
    localSessionId.value = room_id
    forgetOwnViewers()
    state.putSession({
      session_id: room_id,
      room_id: own.voiceRoomId,
      uid: useUserStore().profile?.uid ?? '',
      im_user_id: ownImUserId.value,
      status: 'active',
      started_at: new Date().toISOString(),
      viewers_count: 1,
      thumbnail_url: null,
      sub_room_id: room_id,
      is_streaming: true,
      package_type: (snapshot ?? packages.packageInfo.value)?.package_type,
    })
    try {
      await (needsConfirm ? confirmScreenShare(room_id) : resumeScreenShare(room_id))
    } catch (failure) {
      if (own.isWanted) {
        leases.dropLease()
        localSessionId.value = null
        state.removeSession(ownImUserId.value)
      }
      throw new Error(getRequestErrorMessage(failure, '屏幕共享确认失败，请稍后重试'))
    }
    if (!own.isWanted) throw new Error()
    leases.holdLease({ ...room, needsConfirm: false })
    void packages.refreshPackageInfo()
  }

  /** The capture ends at once, though the server may take long to answer; nothing more begins. */
  function giveUpSubmit(): void {
    if (!submit.value) return
    submit.value.isWanted = false
    if (screenShare.sharingLocally.value) void screenShare.stopShare()
  }

  return {
    /** From the press to the share's first picture, or its failure. */
    submitPending: computed(() => submit.value !== undefined),
    entryClick,
    submitFromPicker,
    afterLocalStarted,
    giveUpSubmit,
  }
}
