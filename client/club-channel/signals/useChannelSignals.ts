import { tryOnScopeDispose } from '@vueuse/core'
import type { RawRecord } from '@/client/core/api/readers'
import { normalizeRoomMember } from '@/client/core/api/voiceRecords'
import { identityKeysOf, matchesIdentity } from '@/client/core/im/roomIdentity'
import { onImBackOnline } from '@/client/core/im/store'
import { useSounds } from '@/client/core/sound/useSounds'
import { spaced } from '@/client/core/time/spaced'
import type { RoomFeed, RoomMemberView } from '@/client/im/model/chatTypes'
import {
  readPayloadOnlineCount,
  readPayloadUid,
  type VoiceRoomUpdateSignal,
} from '@/client/im/signals/roomUpdate'
import {
  isOutOfRoom,
  isSystemSignalSender,
  type RoomMemberList,
} from '@/client/im/signals/senderRules'
import type { useChannelScreenShare } from '@/client/screen-share/useChannelScreenShare'
import { mergeEffectIds, readEffectIds, toRoomMemberView } from '@/client/voice/members/memberViews'
import {
  type RoomScreenSignalHandlers,
  useVoiceRoomSignalBinder,
} from '@/client/voice/room/useVoiceRoomSignalBinder'
import { getActiveVoiceSession } from '@/client/voice/session/state'
import { tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import type { LeaveOptions } from '@/client/voice/session/voiceRoomSession'
import {
  classifyLeaveReason,
  isOwnLeave,
  leaveNoticeText,
  leaveReasonOf,
} from '@/client/voice/signals/leaveReason'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import type { ChannelPage } from '../channelPage'
import { logger } from '../log'
import type { useEnterEffects } from './enterEffects'

/** Between two readings for signals; what the user does is shown at once. */
const pauseMs = 1000

interface ChannelSignalsOptions extends Pick<RoomScreenSignalHandlers, 'onVoiceRoomMove'> {
  page: ChannelPage
  memberList: RoomMemberList
  feed: Pick<RoomFeed, 'injectJoinNotice'>
  screenShare: Pick<ReturnType<typeof useChannelScreenShare>, 'handleSignal' | 'notifyMemberLeft'>
  effects: Omit<ReturnType<typeof useEnterEffects>, 'resetEffects'>
  isSelf: (member: RoomMemberView) => boolean
  loadMembers: (roomId: number) => Promise<void>
  refreshMicState: (roomId: number) => Promise<void>
  refreshRoles: () => Promise<void>
  refreshSelfRoleAndRoomInfo: () => Promise<unknown>
  leaveActiveRoomSession: (options: LeaveOptions) => Promise<void>
  exitToClubHome: (notice: string, logText: string, reason?: string) => Promise<void>
}

/** What the page does about the signals of its room's group. */
export function useChannelSignals({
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
  leaveActiveRoomSession,
  exitToClubHome,
  onVoiceRoomMove,
}: ChannelSignalsOptions) {
  const roomId = () => page.activeRoomId.value

  // In a full room somebody comes, goes, sits down or stands up all the time.
  const calmly = (...reads: ((roomId: number) => Promise<unknown>)[]) =>
    spaced(async () => {
      const room = roomId()
      if (page.holdsRoom(room)) await Promise.all(reads.map((read) => read(room)))
    }, pauseMs)
  const readSeats = calmly(refreshMicState)
  const readPeople = calmly(loadMembers, refreshMicState)
  const readOwnRights = calmly(refreshSelfRoleAndRoomInfo)
  // They may have changed while nobody could tell.
  tryOnScopeDispose(onImBackOnline(readOwnRights))

  async function onMemberChange(signal: VoiceRoomUpdateSignal): Promise<void> {
    countOnline(signal)
    if (isOwnLeave(signal)) return followOwnLeave(signal)
    if (signal.event === 'member_leave') screenShare.notifyMemberLeft(signal.data, signal.sender)
    const joined = signal.event === 'member_join' ? joinedMemberOf(signal.data) : undefined
    // The page has welcomed the user itself.
    const guest = joined && !isSelf(joined) ? joined : undefined
    // Anybody can write such a signal, and names in it: theirs come from the member list alone.
    const isTold = isSystemSignalSender(signal.sender)
    const isAnnounced = guest && isTold && welcome(guest, signal.ts)

    const room = roomId()
    await readPeople()
    if (!page.holdsRoom(room)) return
    if (signal.event === 'member_leave') dropEntrance(signal.data)
    const listed = guest && listedMember(guest)
    if (!listed) return
    if (!isTold) welcome(listed, signal.ts)
    else if (isAnnounced) effects.refreshQueuedEntrance(listed)
    else effects.enqueueEnterEffects(listed, signal.ts)
  }

  function dropEntrance(data: RawRecord): void {
    const uid = readPayloadUid(data)
    if (uid && !listedMember({ uid })) effects.dropQueuedEntrance(uid)
  }

  /** Answers whether the signal told of an animation. */
  function welcome(guest: RoomMemberView, ts?: number): boolean {
    useSounds().playRoomJoinSound()
    feed.injectJoinNotice(guest)
    return effects.enqueueEnterEffects(guest, ts)
  }

  function joinedMemberOf(data: RawRecord): RoomMemberView | undefined {
    const im_user_id = data.im_user_id ?? data.im_uid
    const record = normalizeRoomMember({ ...data, uid: readPayloadUid(data), im_user_id })
    if (!record) return
    const member = toRoomMemberView(record, useAppearanceStore().publishedItemMap)
    const known = record.nickname ? undefined : listedMember(member)
    return { ...(known ?? member), ...mergeEffectIds(readEffectIds(data), known ?? member) }
  }

  function listedMember(member: Partial<RoomMemberView>): RoomMemberView | undefined {
    const keys = identityKeysOf(member)
    return page.members.value.find((one) => matchesIdentity(one, keys))
  }

  /** Until the channels are read again. */
  function countOnline({ event, data }: VoiceRoomUpdateSignal): void {
    const channel = page.listedChannels.value.find((one) => one.roomId === roomId())
    if (!channel) return
    const change = { member_join: 1, member_leave: -1 }[event] ?? 0
    channel.online = readPayloadOnlineCount(data) ?? Math.max(0, channel.online + change)
  }

  async function followOwnLeave(signal: VoiceRoomUpdateSignal): Promise<void> {
    const { data } = signal
    const room = roomId()
    const reason = leaveReasonOf(data)
    const hasActiveSessionInRoom = getActiveVoiceSession()?.target.roomId === room
    const meaning = classifyLeaveReason({ ...signal, roomId: room, hasActiveSessionInRoom })
    if (meaning === 'kick') return exitToClubHome('你已被踢出频道', '确认被踢出语音频道', reason)
    // What seems to be about an earlier stay may end this one, and the user would talk on unseen.
    if (meaning === 'sync_leave' || ((await isOutOfRoom(room)) && page.holdsRoom(room))) {
      return exitToClubHome(leaveNoticeText(data) ?? '已离开频道', '服务端已移出语音频道', reason)
    }
    logger.debug('忽略非强制离房的 member_leave', { roomId: room, reason })
  }

  const handlers: RoomScreenSignalHandlers = {
    onMicUpdate: readSeats,
    onMemberChange,
    onAdminChange: calmly(refreshRoles),
    onRoomDestroy() {
      tellWhyLeft('频道已关闭')
      void leaveActiveRoomSession({ skipLeaveMic: true })
      page.enteredChannel.value = null
    },
    async onScreenShare(signal) {
      if (signal.event === 'screen_share_permission_update') void readOwnRights()
      await screenShare.handleSignal(signal)
    },
    onOrderEvent: null,
    onVoiceRoomMove,
  }

  const binder = useVoiceRoomSignalBinder({
    getRoomId: roomId,
    getHandlers: () => handlers,
    memberList,
  })
  return { ...binder, readSeats }
}
