import { computed, ref, shallowRef } from 'vue'
import { approveMicApplication as approve, getMicApplyList } from '@/client/core/api/voice'
import type { MicApplyEntry } from '@/client/core/api/voiceRecords'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import type { useClubAdminRole } from '@/client/voice/room/clubPermissions'
import { errorText } from '@/shared/utils/errorText'
import { isolated } from '@/shared/utils/isolated'
import type { ChannelPage } from '../channelPage'
import { logger } from '../log'
import { filterMicApplications, isMemberOnMic } from './micEntries'

interface MicApplicationsOptions {
  page: ChannelPage
  canManageChannel: ReturnType<typeof useClubAdminRole>['canManageChannel']
  refreshMicState: (roomId: number) => Promise<void>
  loadMembers: (roomId: number) => Promise<void>
}

const silent = { silent: true }

/** Who asks for a seat in a room whose host decides, for those who may. */
export function useMicApplications({
  page,
  canManageChannel,
  refreshMicState,
  loadMembers,
}: MicApplicationsOptions) {
  const { activeRoomId, activeVoiceMode, roomMicState } = page

  /** Who asked for a seat, as the server told last. */
  const asked = shallowRef<{ roomId: number; list: MicApplyEntry[] }>()
  const decidesOnSeats = () =>
    canManageChannel.value &&
    activeVoiceMode.value === 'chairman' &&
    page.holdsRoom(activeRoomId.value)
  const micApplications = computed(() =>
    decidesOnSeats() && asked.value?.roomId === activeRoomId.value
      ? filterMicApplications(asked.value.list, roomMicState.value)
      : [],
  )
  const micApplicationsLoading = ref(false)
  /** Whose application is being approved; empty for none. */
  const micApprovalSubmittingUid = ref('')

  /** Never fails. */
  async function refreshMicApplications(): Promise<void> {
    const roomId = activeRoomId.value
    if (!decidesOnSeats()) asked.value = undefined
    if (!decidesOnSeats() || micApplicationsLoading.value) return
    micApplicationsLoading.value = true
    try {
      const { list } = await getMicApplyList({ room_id: roomId }, silent)
      asked.value = { roomId, list }
    } catch (failure) {
      logger.warn('上麦申请列表刷新失败', { roomId, error: errorText(failure) })
    } finally {
      micApplicationsLoading.value = false
    }
  }

  async function approveMicApplication(application: MicApplyEntry): Promise<void> {
    if (!decidesOnSeats() || micApprovalSubmittingUid.value) return
    micApprovalSubmittingUid.value = String(application.uid)
    await seat(application, activeRoomId.value)
    micApprovalSubmittingUid.value = ''
  }

  async function seat(application: MicApplyEntry, roomId: number): Promise<void> {
    await refreshMicState(roomId)
    if (!page.holdsRoom(roomId)) return
    if (isMemberOnMic(application, roomMicState.value)) {
      showToast('该用户已在麦上，无需重复批准', 'info')
      return
    }
    const name = application.nickname?.trim()
    const isSeated = await attempt(approve({ room_id: roomId, uid: application.uid }, silent), {
      done: name ? `已批准 ${isolated(name)} 上麦` : '已批准上麦',
      failed: '审批上麦失败',
    })
    if (!isSeated || !page.holdsRoom(roomId)) return
    await Promise.all([refreshMicState(roomId), loadMembers(roomId)])
    await refreshMicApplications()
  }

  return {
    micApplications,
    micApplicationsLoading,
    micApprovalSubmittingUid,
    refreshMicApplications,
    approveMicApplication,
  }
}
