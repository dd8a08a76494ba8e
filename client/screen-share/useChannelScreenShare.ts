import { computed, type Ref, ref, shallowRef } from 'vue'
import type { RawRecord } from '@/client/core/api/readers'
import type { VoiceRoomInfo } from '@/client/core/api/voiceRecords'
import { pending } from '@/client/core/pending'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import type {
  ScreenPackageInfo,
  ScreenSharePickerChoice,
  ScreenShareRecordConfig,
  ScreenShareSession,
  ViewersPreview,
} from './api/records'
import { useScreenShare } from './useScreenShare'

export interface ChannelScreenShareOptions {
  roomInfo: Readonly<Ref<VoiceRoomInfo | null>>
  isVoiceChannel: Readonly<Ref<boolean>>
  /** 0 without a room. */
  activeRoomId: Readonly<Ref<number>>
  clubId: Readonly<Ref<number>>
  canManageChannel: Readonly<Ref<boolean>>
  getImGroupId: () => string
}

const no = computed(() => false)
const nothing = computed(() => '')

/** The shares of a club's voice room: the user's own, and those that others watch. */
export const useChannelScreenShare = pending((_options: ChannelScreenShareOptions) => ({
  screenShare: useScreenShare({ canShare: false }),
  enabled: no,
  canShare: no,
  /** From the press to the share's first picture, or its failure. */
  submitPending: ref(false),
  sharingBySelf: no,
  /** The user shares, or holds a share room that they can go on in. */
  hasLocalScreenShare: no,
  /** Sharing again costs no quota. */
  hasReusableOwnRoom: no,
  activeSessions: computed((): ScreenShareSession[] => []),
  localSessionId: ref<string | null>(null),
  audienceLimit: computed(() => 50),
  packageInfo: ref<ScreenPackageInfo | null>(null),
  recordConfig: ref<ScreenShareRecordConfig>({ enabled: false, dir: '' }),
  /** The share's time is nearly up. */
  expireWarning: ref<{ sessionId: string; remainSeconds: number } | null>(null),

  viewing: no,
  /** Who is watched, by their messaging id. */
  currentViewUserId: ref<string | null>(null),
  viewSession: computed((): ScreenShareSession | null => null),
  viewRemoteUserId: nothing,
  viewSubRoomId: nothing,
  viewMode: ref<'panel' | 'card'>('panel'),
  viewersRoster: computed((): ViewersPreview | null => null),
  renderStats: ref<{ userId: string; fps: number; width: number; height: number } | null>(null),
  popupActive: no,
  popupSessionId: ref(''),
  /** The screen puts its `RoomScreenSharePanel` here. */
  panelRef: shallowRef<{ captureThumbnail: () => Promise<string | null> } | null>(null),

  /** The share button. */
  async entryClick(): Promise<void> {},
  async submitFromPicker(_choice: ScreenSharePickerChoice): Promise<void> {},
  async closeRoom(): Promise<void> {},
  /** Ends somebody else's share, the watched one when none is named. */
  async forceStop(_sessionId?: string): Promise<void> {},
  /** Before the voice room is left or changed. */
  async teardownForRoomExit(): Promise<void> {},
  refreshPackageInfo: async (): Promise<boolean> => false,
  updateRecordConfig(_config: ScreenShareRecordConfig): void {},
  async startViewing(_sessionId: string): Promise<void> {},
  async stopViewing(): Promise<void> {},
  viewAsCard(): void {},
  viewAsPanel(): void {},
  async enterPopup(_title: string): Promise<void> {},
  async exitPopup(): Promise<void> {},

  /** Every screen-share signal of the room. */
  async handleSignal(_signal: VoiceRoomUpdateSignal): Promise<void> {},
  /** The data of the signal by which another member left. */
  notifyMemberLeft(_data: RawRecord): void {},
}))
