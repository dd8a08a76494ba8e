import { computed, ref } from 'vue'
import { getVoiceRoomMembers } from '@/client/core/api/voice'
import { withRetries } from '@/client/core/http/keepTrying'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { finderIn } from '@/client/core/im/roomIdentity'
import { useImStore } from '@/client/core/im/store'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { RoomFeed, RoomMemberView } from '@/client/im/model/chatTypes'
import { overlayMicState, toRoomMemberView } from '@/client/voice/members/memberViews'
import { ownMember, wearOwnFrame } from '@/client/voice/members/ownMember'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import type { ChannelPage } from '../channelPage'
import { isEffectivelySpeaking } from './speaking'

type MemberTest = (member: RoomMemberView) => boolean
type Sender = Pick<RoomMemberView, 'id' | 'uid'>

interface ChannelMembersOptions {
  page: ChannelPage
  /** Not asked before the first member list is read. */
  getFeed: () => RoomFeed
  isSelf: (member: Sender) => boolean
  /** By what the realtime engine hears. */
  isMemberHeard: MemberTest
  isRemoteMicMuted: MemberTest
  /** To the floating window. */
  pushMembers: () => void
}

/** Who is in the room, as the page shows them. */
export function useChannelMembers(options: ChannelMembersOptions) {
  const { page, getFeed, isSelf, isMemberHeard, isRemoteMicMuted, pushMembers } = options
  const wardrobe = useAppearanceStore()
  const membersLoading = ref(false)
  const latest = latestOnly()
  /** The user has been told. */
  let failed = false

  /** What is answered too late, when the page holds another room, changes nothing. */
  async function readMembers(roomId: number): Promise<void> {
    membersLoading.value = true
    const request = getVoiceRoomMembers({ room_id: roomId }, { silent: true })
    const answer = await latest(request).catch((failure) => {
      membersLoading.value = false
      throw failure
    })
    if (!answer) return
    membersLoading.value = false
    if (!page.holdsRoom(roomId)) return
    failed = false
    const catalog = wardrobe.publishedItemMap
    const views = answer.list.map((member) => toRoomMemberView(member, catalog))
    page.members.value = overlayMicState(views, page.roomMicState.value, catalog)
    getFeed().applyResolvedChatBubbles()
    pushMembers()
  }
  // Until they are read, the room looks empty, or as it was.
  const loadMembers = withRetries(readMembers, page.holdsRoom, (failure) => {
    if (!failed) showToast(getRequestErrorMessage(failure, '在线成员加载失败'), 'error')
    failed = true
  })

  function isMemberSpeakingNow(member: RoomMemberView): boolean {
    const { micEnabled, systemLoopback } = usePreferences().preferences.voice
    const self = isSelf(member)
    return isEffectivelySpeaking({
      isSelf: self,
      micMuted: self ? !micEnabled : isRemoteMicMuted(member),
      systemLoopback,
      volumeSpeaking: member.speaking === true || isMemberHeard(member),
    })
  }

  const withOwnAvatarFrame = (member: RoomMemberView): RoomMemberView =>
    isSelf(member) ? wearOwnFrame(member) : member

  /** For those who don't show who speaks: they needn't be drawn anew with every voice. */
  const framedMembers = computed(() => page.members.value.map(withOwnAvatarFrame))
  /** Whoever is as before stays the same object, and isn't drawn anew with every voice. */
  const decoratedMembers = computed(() =>
    framedMembers.value.map((member) => {
      const speaking = isMemberSpeakingNow(member)
      return speaking === member.speaking ? member : { ...member, speaking }
    }),
  )

  /** For the feed: the user as its sender. */
  function buildSelfMember(): RoomMemberView {
    const { user_id, im_user_id } = useImStore().credential ?? {}
    const own = ownMember()
    return {
      ...own,
      id: String(own.uid ?? 'self'),
      imUid: im_user_id,
      imUserId: im_user_id,
      userId: user_id,
      role: '成员',
      permissionLabel: '成员',
      onMic: true,
      micPosition: 0,
    }
  }

  const findMember = computed(() => finderIn(page.members.value))

  /** For messages that name no bubble. */
  function resolveMemberChatBubbleId(sender: Sender): string | undefined {
    if (isSelf(sender)) return wardrobe.appearance?.equipped.chatBubbleId || undefined
    return findMember.value(sender)?.chatBubbleId
  }

  return {
    membersLoading,
    /** Empty while nobody knows. */
    rightPanelSubtitle: computed(() => {
      if (!page.activeRoomId.value) return ''
      const { length } = page.members.value
      if (membersLoading.value || (page.roomLoading.value && !length)) return '成员加载中'
      return page.roomInfo.value ? `${length} 人在线` : ''
    }),
    framedMembers,
    decoratedMembers,
    isMemberSpeakingNow,
    withOwnAvatarFrame,
    buildSelfMember,
    resolveMemberChatBubbleId,
    loadMembers,
  }
}
