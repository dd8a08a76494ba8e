import { ref, shallowRef, watch } from 'vue'
import { pullUserIntoRoom } from '@/client/core/api/voice'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import { getImUserId } from '@/client/core/im/client'
import { memberImUserId } from '@/client/core/im/ids'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomFeed, RoomMemberView } from '@/client/im/model/chatTypes'
import type { VoiceRoomMoveSignal } from '@/client/im/signals/roomCommands'
import { floatAway } from '@/client/voice/handoff/floatAway'
import { isFloatingHostOpen } from '@/client/voice/handoff/floatingWindow'
import { moveInvitation } from '@/client/voice/handoff/followMove'
import { type ChannelEntry, resolveChannel } from '@/client/voice/members/channels'
import { isMainWindowAway } from '@/client/voice/room/useRestoreDismissWatcher'
import { getActiveVoiceSession, getCurrentVoiceRoomSession } from '@/client/voice/session/state'
import { notifyIfAway, tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import { isolated } from '@/shared/utils/isolated'
import type { ChannelPage } from '../channelPage'
import type { OpenChannelOptions } from '../tree/useChannelChoice'
import type { MemberCapabilities } from '../types'

interface MemberMoveOptions {
  page: ChannelPage
  feed: RoomFeed
  memberCapabilities: (member: RoomMemberView) => MemberCapabilities
  openChannel: (channel: ChannelEntry, options?: OpenChannelOptions) => Promise<void>
}

/** Moves members to other channels, and the user when somebody else does. */
export function useMemberMove(options: MemberMoveOptions) {
  const { page, feed, memberCapabilities, openChannel } = options

  const moveDialogOpen = ref(false)
  const moveTarget = shallowRef<RoomMemberView>()
  const moveSubmitting = ref(false)

  function openMoveDialog(member: RoomMemberView): void {
    if (!memberCapabilities(member).moveToChannel) return
    moveTarget.value = member
    // The menu that asked for it closes first.
    requestAnimationFrame(() => {
      moveDialogOpen.value = true
    })
  }

  async function submitMoveToChannel(channel: ChannelEntry): Promise<void> {
    const member = moveTarget.value
    if (!member || moveSubmitting.value || !memberCapabilities(member).moveToChannel) return
    if (!channel.roomId) return showToast('目标频道不可用', 'error')
    if (!memberImUserId(member)) return showToast('无法识别目标用户', 'error')
    moveSubmitting.value = true
    const isMoved = (await letIn(member, channel)) && (await tellToMove(member, channel))
    if (isMoved) moveDialogOpen.value = false
    moveSubmitting.value = false
  }

  /** Whoever is moved to a locked channel needs no password. */
  async function letIn(member: RoomMemberView, { locked, roomId }: ChannelEntry) {
    if (!locked) return true
    const passage = { room_id: roomId, target_uid: member.uid ?? member.id }
    return attempt(pullUserIntoRoom(passage, { silent: true }), { failed: '目标房间免密授权失败' })
  }

  const tellToMove = (member: RoomMemberView, channel: ChannelEntry) =>
    attempt(
      feed
        .sendVoiceRoomMove({
          room_id: channel.roomId,
          channel_id: channel.id,
          channel_name: channel.name,
          channel_type: channel.kind === 'reception' ? 1 : 2,
          locked: channel.locked,
          target_im_user_id: memberImUserId(member),
          operator_im_user_id: getImUserId(),
          operator_nickname: useUserStore().profile?.nickname?.trim() || '管理员',
        })
        .then((isSent) => {
          if (!isSent) throw new Error('当前不在房间内，无法发送')
        }),
      { done: `已向「${isolated(member.name)}」发送移动频道指令`, failed: '移动频道指令发送失败' },
    )

  /** Waits for the user's answer. */
  const moveRequest = shallowRef<VoiceRoomMoveSignal>()
  function dismissVoiceRoomMove(): void {
    moveRequest.value = undefined
  }
  watch(page.roomInfo, (info) => {
    if (!info) dismissVoiceRoomMove()
  })

  function receiveVoiceRoomMove(signal: VoiceRoomMoveSignal, verdict: 'obey' | 'ask'): void {
    if (verdict === 'obey') return void acceptVoiceRoomMove(signal)
    // Nobody agrees to another question than the one that he reads.
    if (moveRequest.value) return
    moveRequest.value = signal
    notifyIfAway('移动频道邀请', moveInvitation(signal))
  }

  async function acceptVoiceRoomMove(signal: VoiceRoomMoveSignal): Promise<void> {
    dismissVoiceRoomMove()
    const target = {
      id: signal.channel_id,
      roomId: signal.room_id,
      kind: signal.channel_type === 1 ? ('reception' as const) : ('voice' as const),
    }
    const channel = resolveChannel(page.channelGroups.value, target, {
      roomName: signal.channel_name,
    })
    if (!channel) return
    const wasFloating = isFloatingHostOpen()
    await openChannel(channel, { skipPasswordGate: true, isMoved: true })
    if (getCurrentVoiceRoomSession()?.target.roomId === signal.room_id) {
      tellWhyLeft(`您已经被管理员移动到「${isolated(channel.name)}」频道`, 'info')
    }
    const session = getActiveVoiceSession()
    // The main window is still away, and the new room would be nowhere to be seen.
    if (wasFloating && session && (await isMainWindowAway())) await floatAway(session)
  }

  return {
    openMoveDialog,
    moveDialogOpen,
    moveTarget,
    moveSubmitting,
    submitMoveToChannel,
    receiveVoiceRoomMove,
    moveRequest,
    acceptVoiceRoomMove,
    dismissVoiceRoomMove,
  }
}
