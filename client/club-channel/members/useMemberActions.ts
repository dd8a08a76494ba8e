import { ref, shallowRef } from 'vue'
import { inviteToMicSeat, kickFromMic, kickRoomMember } from '@/client/core/api/voice'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import { memberImUserId, memberNumericUid } from '@/client/core/im/ids'
import { openMessageWindowFor, refuseOwnChat } from '@/client/core/im/messageWindow'
import type { MentionRequest, RoomFeed, RoomMemberView } from '@/client/im/model/chatTypes'
import type { ChannelEntry } from '@/client/voice/members/channels'
import { reportMember, showMemberProfile } from '@/client/voice/members/memberDialogs'
import { useRemotePlayback } from '@/client/voice/room/useRemotePlayback'
import type { ChannelPage } from '../channelPage'
import type { OpenChannelOptions } from '../tree/useChannelChoice'
import type { ClubMemberAction } from '../types'
import { type ClubAdminRole, useMemberCapabilities } from './capabilities'
import { useMemberMove } from './useMemberMove'
import { useRoleDialog } from './useRoleDialog'

interface MemberActionsOptions {
  page: ChannelPage
  feed: RoomFeed
  clubRole: ClubAdminRole
  isSelf: (member: RoomMemberView) => boolean
  refreshRoles: () => Promise<void>
  openChannel: (channel: ChannelEntry, options?: OpenChannelOptions) => Promise<void>
}

const silent = { silent: true }

/** What can be done with a member, the dialogs for it, and being moved to another channel. */
export function useMemberActions(options: MemberActionsOptions) {
  const { page, clubRole, isSelf } = options
  const memberCapabilities = useMemberCapabilities(clubRole, isSelf)
  const remotePlayback = useRemotePlayback({ onError: (message) => showToast(message, 'error') })

  const { openRoleDialog, ...roleDialog } = useRoleDialog({
    getClubId: () => page.currentClubId.value,
    memberCapabilities,
    refreshRoles: options.refreshRoles,
  })
  const { openMoveDialog, ...move } = useMemberMove({ ...options, memberCapabilities })

  const composerMentionRequest = shallowRef<MentionRequest>()
  function mention(member: RoomMemberView): void {
    if (isSelf(member)) return
    const id = Number(composerMentionRequest.value?.id ?? 0) + 1
    composerMentionRequest.value = { id, member }
  }

  function writeTo(member: RoomMemberView): void {
    const { name, avatar } = member
    const im_user_id = memberImUserId(member)
    const target = { kind: 'user' as const, uid: memberNumericUid(member) ?? undefined, im_user_id }
    if (refuseOwnChat(target)) return
    if (im_user_id) openMessageWindowFor({ ...target, name, avatar })
    else showToast('无法打开会话：缺少用户信息', 'error')
  }

  const csPlaceOrderOpen = ref(false)
  const csPlaceOrderTarget = shallowRef<RoomMemberView>()
  function orderFor(member: RoomMemberView): void {
    if (!memberCapabilities(member).csPlaceOrder || !(Number(member.uid) > 0)) return
    csPlaceOrderTarget.value = member
    // The menu that asked for it closes first.
    requestAnimationFrame(() => {
      csPlaceOrderOpen.value = true
    })
  }

  /** What the menus hide is refused here too: the member may have changed since they opened. */
  async function dispatchMemberAction(action: ClubMemberAction): Promise<void> {
    const { member } = action
    const room_id = page.activeRoomId.value
    const uid = member.uid ?? member.id
    const may = memberCapabilities(member)
    switch (action.type) {
      case 'mention':
        return mention(member)
      case 'privateMessage':
        return writeTo(member)
      case 'viewProfile':
        return showMemberProfile(member, room_id)
      case 'report':
        return isSelf(member) ? undefined : reportMember(member)
      case 'setRole':
        return openRoleDialog(member, action.role)
      case 'csPlaceOrder':
        return orderFor(member)
      case 'moveToChannel':
        return openMoveDialog(member)
      case 'toggleLocalMute':
        return void remotePlayback.toggleMuted(member)
      case 'updateLocalVolume':
        return void remotePlayback.setVolume(member, action.volume)
    }
    if (!room_id) return
    if (action.type === 'inviteToMic' && may.inviteToMic) {
      const texts = { done: '已邀请上麦', failed: '抱上麦失败' }
      await attempt(inviteToMicSeat({ room_id, uid }, silent), texts)
    } else if (action.type === 'moveOffMic' && may.moveOffMic) {
      const texts = { done: '已抱下麦', failed: '抱下麦失败' }
      await attempt(kickFromMic({ room_id, uid }, silent), texts)
    } else if (action.type === 'kickRoom' && may.kickFromRoom) {
      const texts = { done: '已踢出频道', failed: '踢出频道失败' }
      await attempt(kickRoomMember({ room_id, target_uid: uid }, silent), texts)
    }
  }

  return {
    channelController: {
      memberCapabilities,
      dispatchMemberAction,
      remotePlayback,
    },
    composerMentionRequest,
    csPlaceOrderOpen,
    csPlaceOrderTarget,
    ...roleDialog,
    ...move,
  }
}
