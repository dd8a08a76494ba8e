import { computed } from 'vue'
import { onFailedChange } from '@/client/core/http/failedChange'
import { getImUserId } from '@/client/core/im/client'
import { usePreferences } from '@/client/core/preferences/preferences'
import { spaced } from '@/client/core/time/spaced'
import type { RoomFeed } from '@/client/im/model/chatTypes'
import { useRoomFeed } from '@/client/im/room/useRoomFeed'
import { useChannelScreenShare } from '@/client/screen-share/useChannelScreenShare'
import { enrichFeedMembers } from '@/client/voice/members/memberViews'
import { useClubAdminRole } from '@/client/voice/room/clubPermissions'
import { useRoomInfoRefresh } from '@/client/voice/room/useRoomInfoRefresh'
import { useRoomSpeaking } from '@/client/voice/room/useRoomSpeaking'
import { useTrtcNetworkQuality } from '@/client/voice/room/useTrtcNetworkQuality'
import { useChannelAdminDialog } from './admin/useChannelAdminDialog'
import { createChannelPage } from './channelPage'
import { useChannelExitGuard } from './exit/useChannelExitGuard'
import { useChannelFloatingSync } from './exit/useChannelFloatingSync'
import { useChannelMembers } from './members/useChannelMembers'
import { useChatActions } from './members/useChatActions'
import { useMemberActions } from './members/useMemberActions'
import { useSelfIdentity } from './members/useSelfIdentity'
import { useChannelMic } from './mic/useChannelMic'
import { useMicSeats } from './mic/useMicSeats'
import { useChannelRoomSession } from './room/useChannelRoomSession'
import { useVoiceCustomMsg } from './room/useVoiceCustomMsg'
import { useEnterEffects } from './signals/enterEffects'
import { useOrderNotices } from './signals/orderNotices'
import { useChannelSignals } from './signals/useChannelSignals'
import { useChannelChoice } from './tree/useChannelChoice'
import { useClubTree } from './tree/useClubTree'

export type ClubChannelState = ReturnType<typeof useClubChannelState>

/** The channel page's controller: makes its parts, each with the rules of one thing, and connects them. */
export function useClubChannelState() {
  const page = createChannelPage()
  const { activeRoomId, activeRoomImGroupId, currentClubId, isVoiceChannel, roomInfo } = page
  const { isSelf, selfIdentityValues } = useSelfIdentity()
  const voice = () => usePreferences().preferences.voice

  const clubRole = useClubAdminRole(() => currentClubId.value)
  const { canManageChannel, canManageRole, isCustomerService } = clubRole
  const { refreshSelfRoleAndRoomInfo } = useRoomInfoRefresh({
    getRoomId: () => activeRoomId.value,
    roomInfo,
    reloadClubRole: clubRole.load,
  })

  // Some parts need one that is made after them.
  const refreshMicState = (roomId: number): Promise<void> => mic.refreshMicState(roomId)
  const pushMembers = (): void => floating.pushMembers()

  const memberList = {
    members: () => page.members.value,
    // Anybody can have it read by what he writes.
    reload: spaced((): Promise<void> => members.loadMembers(activeRoomId.value), 1000),
  }

  const feed: RoomFeed = useRoomFeed({
    selfMember: () => members.buildSelfMember(),
    selfMemberIds: () => selfIdentityValues.value,
    selfImUserId: getImUserId,
    resolveMemberChatBubbleId: (sender) => members.resolveMemberChatBubbleId(sender),
    memberList,
  })
  const seatAudio = useVoiceCustomMsg({
    selfOnMic: page.selfMicJoined,
    getImGroupId: () => activeRoomImGroupId.value,
    onSeatChange: () => void signals.readSeats(),
  })
  const speaking = useRoomSpeaking({
    selfMemberIds: selfIdentityValues,
    selfOnMic: page.selfMicJoined,
    micEnabled: () => voice().micEnabled,
    systemLoopback: () => voice().systemLoopback,
  })
  const trtcNetworkQuality = useTrtcNetworkQuality()

  const members = useChannelMembers({
    page,
    getFeed: () => feed,
    isSelf,
    isMemberHeard: speaking.isMemberSpeaking,
    isRemoteMicMuted: seatAudio.isRemoteMicMuted,
    pushMembers,
  })
  const { framedMembers, loadMembers } = members
  const floating = useChannelFloatingSync({ page, framedMembers })
  const mic = useChannelMic({ page, canManageChannel, loadMembers, pushMembers })

  /** Seats and members show roles, and the user's own may be another. */
  async function refreshRoles(): Promise<void> {
    const roomId = activeRoomId.value
    const lists = [loadMembers(roomId), refreshMicState(roomId)]
    await Promise.all([...lists, refreshSelfRoleAndRoomInfo()])
  }

  onFailedChange(['/club/admin/setRole'], () => roomInfo.value && refreshRoles())

  const screenShare = useChannelScreenShare({
    roomInfo,
    isVoiceChannel,
    activeRoomId,
    clubId: currentClubId,
    canManageChannel,
    getImGroupId: () => activeRoomImGroupId.value,
  })
  const effects = useEnterEffects()
  const orders = useOrderNotices(() => currentClubId.value)
  const signals = useChannelSignals({
    page,
    memberList,
    feed,
    screenShare,
    effects,
    isSelf,
    loadMembers,
    refreshMicState,
    refreshRoles,
    refreshSelfRoleAndRoomInfo,
    leaveActiveRoomSession: (options): Promise<void> => room.leaveActiveRoomSession(options),
    exitToClubHome: (...why): Promise<void> => room.exitToClubHome(...why),
    onVoiceRoomMove: (...move): void => actions.receiveVoiceRoomMove(...move),
  })

  const room = useChannelRoomSession({
    page,
    feed,
    mic,
    loadMembers,
    enqueueSelfEnterEffects: () => effects.enqueueEnterEffects(members.buildSelfMember()),
    followRoom({ kind, imGroupId }) {
      signals.bind(imGroupId)
      orders.bindCsOrderNoticeListener(imGroupId)
      if (kind !== 'voice') return
      speaking.start()
      trtcNetworkQuality.start()
    },
    stopFollowing() {
      signals.unbind()
      orders.unbindCsOrderNoticeListener()
      speaking.stop()
      trtcNetworkQuality.stop()
      seatAudio.reset()
      effects.resetEffects()
    },
  })
  const choice = useChannelChoice({
    page,
    room,
    screenShare,
    reloadChannels: (): Promise<void> => tree.reloadChannels(),
  })
  const tree = useClubTree({
    page,
    loadClubRole: clubRole.load,
    refreshMicApplications: mic.refreshMicApplications,
    enterOnArrival: choice.enterOnArrival,
  })
  const actions = useMemberActions({
    page,
    feed,
    clubRole,
    isSelf,
    refreshRoles,
    openChannel: choice.openChannel,
  })
  useChannelExitGuard({
    page,
    leaveActiveRoomSession: room.leaveActiveRoomSession,
    loadClub: tree.loadClub,
    openChannel: choice.openChannel,
  })

  const chatInRoom = computed(() => roomInfo.value !== null && feed.imReady.value)
  const canManageMessages = computed(() => canManageRole.value || isCustomerService.value)
  const canClearRoomMessages = computed(() => canManageChannel.value || isCustomerService.value)
  const chat = useChatActions({ feed, chatInRoom, canManageMessages, canClearRoomMessages })

  return {
    ...page,
    ...tree,
    ...choice,
    ...mic,
    ...members,
    ...actions,
    ...chat,
    visibleMicSeats: useMicSeats({
      page,
      members,
      seatAudio,
      isSelf,
      playbackState: actions.channelController.remotePlayback.getState,
    }),
    canManageChannel,
    canManageMessages,
    canClearRoomMessages,
    canViewOrderManage: clubRole.canViewOrderManage,
    chatInRoom,
    currentFeed: computed(() => enrichFeedMembers(feed.feed.value, members.framedMembers.value)),
    feed,
    entranceQueue: effects.entranceQueue,
    vehicleQueue: effects.vehicleQueue,
    trtcNetworkQuality,
    screenShare,
    orderConfirmation: orders.confirmation,
    channelAdmin: useChannelAdminDialog({
      getClubId: () => currentClubId.value,
      groups: page.channelGroups,
      canManageChannel,
      onUpdated: tree.reloadChannels,
    }),
    openVoiceFloatingWindow: floating.openVoiceFloatingWindow,
  }
}
