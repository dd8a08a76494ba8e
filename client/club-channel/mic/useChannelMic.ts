import { tryOnScopeDispose } from '@vueuse/core'
import { computed, ref } from 'vue'
import { cancelMicApplication, getMicState, leaveMic, setMicMode } from '@/client/core/api/voice'
import { type MicState, micModeToApi } from '@/client/core/api/voiceRecords'
import { attempt } from '@/client/core/http/attempt'
import { withRetries } from '@/client/core/http/keepTrying'
import { latestOnly } from '@/client/core/http/latestOnly'
import {
  type ChannelMicMode,
  toChannelMicMode,
  toRoomMicMode,
} from '@/client/voice/members/channels'
import { overlayMicState } from '@/client/voice/members/memberViews'
import type { useClubAdminRole } from '@/client/voice/room/clubPermissions'
import {
  applyMicState,
  applyOptimisticSelfOffMic,
  askForSeat,
  clearOptimisticMicState,
  isSelfOnMic,
  setMicGraceRefreshHandler,
} from '@/client/voice/session/micState'
import { syncRoomAudio } from '@/client/voice/session/roomAudio'
import { markSelfMicOffRoom } from '@/client/voice/session/selfIntent'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import type { ChannelPage } from '../channelPage'
import { warn } from '../log'
import { dedupeMicEntries } from './micEntries'
import { useMicApplications } from './useMicApplications'

interface ChannelMicOptions {
  page: ChannelPage
  canManageChannel: ReturnType<typeof useClubAdminRole>['canManageChannel']
  loadMembers: (roomId: number) => Promise<void>
  /** To the floating window. */
  pushMembers: () => void
}

/** What the user's own mic button does, by how things stand. */
const ownActions = {
  leave: { label: '下麦', done: '已下麦', failed: '下麦失败' },
  cancel: { label: '取消申请', done: '已取消上麦申请', failed: '取消申请失败' },
  apply: { label: '申请上麦', done: '上麦申请已提交', failed: '申请上麦失败' },
  join: { label: '上麦', done: '已上麦', failed: '上麦失败' },
}

const silent = { silent: true }

/** The mic seats of the page's room: how they stand, and what the user does about them. */
export function useChannelMic({
  page,
  canManageChannel,
  loadMembers,
  pushMembers,
}: ChannelMicOptions) {
  const { activeRoomId, activeVoiceMode, isVoiceChannel, roomMicState, selfMicJoined } = page

  const selfOnMic = computed(() => isVoiceChannel.value && selfMicJoined.value)
  const selfMicPending = computed(
    () =>
      activeVoiceMode.value === 'chairman' &&
      !selfOnMic.value &&
      Number(roomMicState.value?.self_in_queue) === 1,
  )
  const ownAction = computed((): keyof typeof ownActions => {
    if (selfOnMic.value) return 'leave'
    if (selfMicPending.value) return 'cancel'
    return activeVoiceMode.value === 'chairman' ? 'apply' : 'join'
  })
  /** In whose seats the user is about to change their own place; 0 for none. */
  const submittingRoomId = ref(0)
  const micActionSubmitting = computed(
    () => submittingRoomId.value > 0 && submittingRoomId.value === activeRoomId.value,
  )

  /** What every mic state does to the page. */
  function showMicState(state: MicState | null): void {
    roomMicState.value = state
    activeVoiceMode.value = toChannelMicMode(state?.mode ?? page.roomInfo.value?.voice_mode)
    selfMicJoined.value = isVoiceChannel.value && isSelfOnMic(state)
    const catalog = useAppearanceStore().publishedItemMap
    page.members.value = overlayMicState(page.members.value, state, catalog)
  }

  async function applyPageMicState(answer: MicState): Promise<void> {
    const state = applyMicState({ ...answer, on_mic: dedupeMicEntries(answer.on_mic) })
    showMicState(state)
    if (isVoiceChannel.value) await syncRoomAudio(state)
    pushMembers()
    void refreshMicApplications()
  }

  const latestState = latestOnly()
  // Until the seats are read, the user may be on air without one.
  const refreshMicState = withRetries(
    async (roomId: number) => {
      const state = await latestState(getMicState({ room_id: roomId }, silent))
      if (state && page.holdsRoom(roomId)) await applyPageMicState(state)
    },
    page.holdsRoom,
    warn('麦位状态刷新失败'),
  )
  setMicGraceRefreshHandler(() => {
    void refreshMicState(activeRoomId.value)
    void loadMembers(activeRoomId.value)
  })
  tryOnScopeDispose(() => setMicGraceRefreshHandler(null))

  async function toggleSelfMic(): Promise<void> {
    const roomId = activeRoomId.value
    if (micActionSubmitting.value || !isVoiceChannel.value || !page.holdsRoom(roomId)) return
    const texts = ownActions[ownAction.value]
    submittingRoomId.value = roomId
    const action = carryOut(ownAction.value, roomId)
    await Promise.allSettled([action])
    if (submittingRoomId.value === roomId) submittingRoomId.value = 0
    // In another room the user would take the answer for an answer about that one.
    if (page.holdsRoom(roomId)) await attempt(action, texts)
  }

  async function carryOut(action: keyof typeof ownActions, roomId: number): Promise<void> {
    if (action === 'leave') await standUp(roomId)
    else if (action === 'cancel') {
      clearOptimisticMicState()
      await cancelMicApplication({ room_id: roomId }, silent)
    } else await askForSeat(roomId)
    if (!page.holdsRoom(roomId)) return
    // The seats may fail to be read.
    const self_in_queue = action === 'apply' ? 1 : 0
    roomMicState.value = { on_mic: [], ...roomMicState.value, self_in_queue }
    await refreshMicState(roomId)
  }

  /** The server goes on listing the user for a while. */
  async function standUp(roomId: number): Promise<void> {
    const answer = await leaveMic({ room_id: roomId }, silent)
    if (!page.holdsRoom(roomId)) return
    const state = applyOptimisticSelfOffMic(answer)
    markSelfMicOffRoom(roomId)
    if (state) await applyPageMicState(state).catch(warn('麦位操作成功后刷新状态失败'))
  }

  async function changeVoiceMode(mode: ChannelMicMode): Promise<void> {
    const roomId = activeRoomId.value
    if (!canManageChannel.value || !page.holdsRoom(roomId)) return
    const room = { room_id: roomId, mic_mode: micModeToApi(toRoomMicMode(mode)) }
    const changed = await attempt(setMicMode(room, silent), {
      done: mode === 'chairman' ? '已切换为主席模式' : '已切换为自由模式',
      failed: '切换麦位模式失败',
    })
    if (!changed || !page.holdsRoom(roomId)) return
    activeVoiceMode.value = mode
    await Promise.all([refreshMicState(roomId), loadMembers(roomId)])
  }

  const { refreshMicApplications, ...applications } = useMicApplications({
    page,
    canManageChannel,
    refreshMicState,
    loadMembers,
  })

  return {
    selfOnMic,
    selfMicPending,
    selfMicActionLabel: computed(() =>
      micActionSubmitting.value ? '处理中' : ownActions[ownAction.value].label,
    ),
    micActionSubmitting,
    toggleSelfMic,
    changeVoiceMode,
    ...applications,
    refreshMicApplications,
    showMicState,
    refreshMicState,
  }
}
