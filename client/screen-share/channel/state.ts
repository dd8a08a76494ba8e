import { computed, type Ref, ref, shallowReactive, shallowRef } from 'vue'
import type { VoiceRoomInfo } from '@/client/core/api/voiceRecords'
import { getImUserId } from '@/client/core/im/client'
import { isSameImUser, isSameNumericUid } from '@/client/core/im/ids'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { useUserStore } from '@/client/core/stores/user'
import { isAllowedFlag } from '@/client/core/trtc/screenShareSignals'
import type { ScreenSharePrepareResult, ScreenShareSession } from '../api/records'
import { useScreenShare } from '../useScreenShare'

export const logger = createLogger('频道屏享')
export const warn = failureWarner(logger)

export interface ChannelScreenShareOptions {
  roomInfo: Readonly<Ref<VoiceRoomInfo | null>>
  isVoiceChannel: Readonly<Ref<boolean>>
  /** 0 without a room. */
  activeRoomId: Readonly<Ref<number>>
  clubId: Readonly<Ref<number>>
  canManageChannel: Readonly<Ref<boolean>>
  getImGroupId: () => string
}

/** The share room that the user holds or is about to use. */
export interface ScreenShareLease {
  room_id: string
  /** Empty for a room that the user held already. */
  user_sig: string
  /** 0 for a room that the user held already. */
  sdk_app_id: number
  snapshot: ScreenSharePrepareResult | null
  /** The server hasn't heard yet that the share runs. */
  needsConfirm: boolean
  /** The voice room that it was made for. */
  source_room_id: number
}

export type ShareState = ReturnType<typeof createShareState>

interface LocalShareHooks {
  afterLocalStarted: () => Promise<void>
  afterLocalStopped: (reason: string) => void
}

/** What the parts of a channel's screen sharing know together. */
export function createShareState(options: ChannelScreenShareOptions, hooks: LocalShareHooks) {
  const { roomInfo, isVoiceChannel } = options

  const canShare = computed(() => {
    const permissions = roomInfo.value?.screen_share_permissions
    return isVoiceChannel.value && isAllowedFlag(permissions?.can_screen_share)
  })
  const screenShare = useScreenShare({
    canShare,
    notAllowedMessage: '当前不可发起屏幕共享',
    occupiedMessage: '本端已有正在进行的屏幕共享',
    autoViewRemote: false,
    allowStartWithRemoteOwner: true,
    stopKeepSubRoom: true,
    keepInitialViewClosed: true,
    keepLocalShareOnUnmount: true,
    deferStartErrorToast: true,
    ...hooks,
  })

  /** By the sharer's messaging id; replaced with every change. */
  const sessions = shallowRef<ReadonlyMap<string, ScreenShareSession>>(new Map())
  const lease = shallowRef<ScreenShareLease | null>(null)
  /** Of the user's own running share. */
  const localSessionId = ref<string | null>(null)
  /** Share rooms that the user never uses again. */
  const tombstonedShareRooms = shallowReactive(new Set<string>())
  /** Whom the user watches, by their messaging id. */
  const currentViewUserId = ref<string | null>(null)
  /** The share room that the small window shows, when this page opened it. */
  const popupSessionId = ref('')

  const ownImUserId = computed(getImUserId)
  const ownSession = computed(() => sessions.value.get(ownImUserId.value))
  /** A share room of the user's that the server still keeps. */
  const ownSurvivingShareRoomId = computed(() => {
    const room = ownSession.value?.sub_room_id?.trim() ?? ''
    const isKept = ownSession.value?.status === 'active' && ownSession.value.session_id === room
    return isKept && !tombstonedShareRooms.has(room) ? room : ''
  })
  const sessionOf = (imUserId: unknown) =>
    [...sessions.value.values()].find(({ im_user_id }) => isSameImUser(im_user_id, imUserId))

  /** The share that the user sees or could see: the one they watch, else their own. */
  const viewSession = computed(() => {
    const watched = currentViewUserId.value
    if (watched) return sessionOf(watched) ?? null
    return (screenShare.sharingLocally.value && ownSession.value) || null
  })

  function putSession(session: ScreenShareSession): void {
    const owner = session.im_user_id?.trim()
    if (owner) sessions.value = new Map(sessions.value).set(owner, session)
  }

  /** Nothing happens when the sharer has no session. */
  function patchSession(imUserId: unknown, change: Partial<ScreenShareSession>): void {
    const session = sessionOf(imUserId)
    if (session) putSession({ ...session, ...change })
  }

  return {
    ...options,
    canShare,
    screenShare,
    /** The user's own share is running. */
    isOnAir: computed(
      () => screenShare.sharingLocally.value && screenShare.state.value.phase === 'sharing',
    ),
    sessions,
    lease,
    localSessionId,
    tombstonedShareRooms,
    currentViewUserId,
    popupSessionId,

    ownImUserId,
    ownSession,
    ownSurvivingShareRoomId,
    viewSession,
    viewSubRoomId: computed(() => viewSession.value?.sub_room_id?.trim() ?? ''),
    viewing: computed(
      () =>
        screenShare.viewOpen.value &&
        (screenShare.sharingLocally.value || viewSession.value !== null),
    ),
    sessionOf,
    putSession,
    patchSession,
    /** The sharer keeps their room, and nobody is left to watch. */
    pauseSession(imUserId: unknown): void {
      patchSession(imUserId, { is_streaming: false, viewers_count: 1, viewers_preview: undefined })
    },
    removeSession(imUserId: unknown): void {
      const left = [...sessions.value].filter(([, one]) => !isSameImUser(one.im_user_id, imUserId))
      sessions.value = new Map(left)
    },
    isOwnShareRecord: ({ im_user_id, uid }: { im_user_id?: unknown; uid?: unknown }): boolean =>
      isSameImUser(im_user_id, ownImUserId.value) ||
      isSameNumericUid(uid, useUserStore().profile?.uid),
  }
}
