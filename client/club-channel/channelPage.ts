import { computed, ref, shallowRef } from 'vue'
import type { ClubInfo } from '@/client/core/api/club'
import type { MicState, VoiceRoomInfo } from '@/client/core/api/voiceRecords'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import {
  type ChannelEntry,
  type ChannelGroup,
  type ChannelMicMode,
  placeholderChannel,
} from '@/client/voice/members/channels'
import { getActiveVoiceSession, getCurrentVoiceRoomSession } from '@/client/voice/session/state'

export type ChannelPage = ReturnType<typeof createChannelPage>

/** Shown while no channel is chosen. */
export const noChannelPlaceholder = placeholderChannel(
  { id: '', roomId: 0, kind: 'reception' },
  { roomName: '请选择频道' },
)

/** What the parts of the channel page know together. */
export function createChannelPage() {
  /** 0 until the route has named a club. */
  const currentClubId = ref(0)
  const clubDetail = shallowRef<ClubInfo | null>(null)
  const channelGroups = ref<ChannelGroup[]>([])

  /** The channel that the page has entered or is entering; it may not be listed. */
  const enteredChannel = shallowRef<ChannelEntry | null>(null)
  const listedChannels = computed(() => channelGroups.value.flatMap(({ channels }) => channels))
  const activeChannelId = computed(() => enteredChannel.value?.id ?? '')
  /** A new object whenever the list is read: watch its id. */
  const currentChannel = computed(
    () =>
      listedChannels.value.find(({ id }) => id === activeChannelId.value) ??
      enteredChannel.value ??
      noChannelPlaceholder,
  )
  /** 0 without a room; also named while the room is locked or couldn't be entered. */
  const activeRoomId = computed(() => currentChannel.value.roomId)

  /** Present from the moment the page holds the room until it lets go of it. */
  const roomInfo = shallowRef<VoiceRoomInfo | null>(null)
  /** Whoever is on air keeps the controls for it, though a manager makes this a text channel. */
  const isVoiceChannel = computed(() =>
    roomInfo.value ? getActiveVoiceSession() !== null : currentChannel.value.kind === 'voice',
  )
  const roomMicState = shallowRef<MicState | null>(null)
  const members = shallowRef<RoomMemberView[]>([])

  return {
    currentClubId,
    clubDetail,
    channelGroups,
    listedChannels,
    enteredChannel,
    activeChannelId,
    currentChannel,
    isVoiceChannel,
    isReceptionChannel: computed(() => !isVoiceChannel.value),
    activeRoomId,

    roomInfo,
    /** The room's messaging group; empty while the page holds no room. */
    activeRoomImGroupId: computed(() =>
      roomInfo.value ? (getCurrentVoiceRoomSession()?.imGroupId ?? '') : '',
    ),
    roomMicState,
    members,
    roomLoading: ref(false),
    activeVoiceMode: ref<ChannelMicMode>('free'),
    /** The user sits on a seat of this voice room. */
    selfMicJoined: ref(false),

    /** Clicked once and not yet entered; empty for none. */
    focusedChannelId: ref(''),
    showOnlineMembersPanel: ref(false),
    showAnnouncementPanel: ref(false),
    /** The room was left or floated for a navigation: the page has nothing more to do with it. */
    leaveNavigationHandled: ref(false),
    /** Its room was left or floated for a navigation that may still be given up. */
    givenAwayChannel: shallowRef<ChannelEntry | null>(null),

    /** After every wait: what was read about a room counts only while the page holds that room. */
    holdsRoom: (roomId: number): boolean =>
      roomInfo.value !== null &&
      activeRoomId.value === roomId &&
      getCurrentVoiceRoomSession()?.target.roomId === roomId,
  }
}
