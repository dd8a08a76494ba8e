import { onBeforeUnmount } from 'vue'
import { useRouter } from 'vue-router'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { singleFlight } from '@/client/core/session/singleFlight'
import type { RoomFeed } from '@/client/im/model/chatTypes'
import { stopVoiceFloatingKeeper } from '@/client/voice/handoff/floatingKeeper'
import { closeFloatingWindow, leaveCurrentVoiceRoom } from '@/client/voice/handoff/leaveRoom'
import type { ChannelEntry } from '@/client/voice/members/channels'
import { onVoiceRoomConnectionEvent } from '@/client/voice/session/connection'
import { isSpeaker } from '@/client/voice/session/micState'
import { getCurrentVoiceRoomSession, type VoiceRoomSession } from '@/client/voice/session/state'
import { askSeatAudio } from '@/client/voice/session/tellSeatAudio'
import { tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import {
  bumpVoiceRoomEnterGeneration,
  enterVoiceRoom,
  isVoiceRoomEnterSuperseded,
  type LeaveOptions,
  onVoiceRoomLeave,
} from '@/client/voice/session/voiceRoomSession'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import type { ChannelPage } from '../channelPage'
import { logger } from '../log'
import type { useChannelMic } from '../mic/useChannelMic'
import { autoJoinSelfMicIfAvailable } from './autoMic'

interface RoomSessionOptions {
  page: ChannelPage
  feed: RoomFeed
  /** Begins and ends what goes on only while the page holds a room. */
  followRoom: (session: VoiceRoomSession) => void
  stopFollowing: () => void
  mic: Pick<ReturnType<typeof useChannelMic>, 'showMicState' | 'refreshMicState'>
  loadMembers: (roomId: number) => Promise<void>
  enqueueSelfEnterEffects: () => void
}

interface EnterOptions {
  /** The user comes by himself; else somebody has moved him. */
  isChosen: boolean
  /** Answers true when it has told the user itself. */
  onEnterFailed?: (failure: unknown) => boolean
}

const ignore = () => undefined

/** Brings the page into a channel's room and out again; the room itself is the voice session's. */
export function useChannelRoomSession(options: RoomSessionOptions) {
  const { page, feed, mic, loadMembers } = options
  const router = useRouter()
  /** Grows with every entry and leave: after each wait only the newest entry may go on. */
  let enterRequestSeq = 0
  let isPageGone = false

  /** The page no longer shows or follows a room; in one go, or others would see half of it. */
  function letGo(): void {
    stopVoiceFloatingKeeper()
    options.stopFollowing()
    page.roomInfo.value = null
    page.givenAwayChannel.value = null
    page.roomMicState.value = null
    page.members.value = []
    page.selfMicJoined.value = false
  }

  async function enterChannel(
    channel: ChannelEntry,
    { isChosen, onEnterFailed }: EnterOptions,
  ): Promise<void> {
    // Its password may be accepted only now.
    if (isPageGone) return
    const own = ++enterRequestSeq
    const isNewest = () => own === enterRequestSeq
    page.roomLoading.value = true
    // A room that refuses the user costs him neither the one he is in nor the sight of it.
    const isSwitch = page.roomInfo.value !== null && channel.roomId !== page.activeRoomId.value
    if (!isSwitch || !channel.roomId) turnTo(channel)
    try {
      if (channel.roomId) await enterRoom(channel, isChosen, isNewest)
      else await leaveActiveRoomSession()
    } catch (failure) {
      // Whoever came after an overtaken entry also leaves what it had entered.
      if (!isNewest() || isVoiceRoomEnterSuperseded(failure)) return
      if (page.focusedChannelId.value === channel.id) page.focusedChannelId.value = ''
      if (page.enteredChannel.value === channel) void leaveActiveRoomSession()
      if (onEnterFailed?.(failure)) return
      showToast(getRequestErrorMessage(failure, '房间信息加载失败'), 'error')
    } finally {
      if (isNewest()) page.roomLoading.value = false
    }
  }

  /** The page lets go of the room before, and shows this channel. */
  function turnTo(channel: ChannelEntry): void {
    if (page.roomInfo.value) void feed.teardown().catch(ignore)
    letGo()
    page.leaveNavigationHandled.value = false
    page.enteredChannel.value = channel
    page.focusedChannelId.value = ''
    page.activeVoiceMode.value = channel.mode
    page.showOnlineMembersPanel.value = false
    page.showAnnouncementPanel.value = false
    void closeFloatingWindow()
  }

  async function enterRoom(
    channel: ChannelEntry,
    isChosen: boolean,
    isNewest: () => boolean,
  ): Promise<void> {
    const { id, roomId, imGroupId, kind } = channel
    const target = { id, roomId, imGroupId, clubId: page.currentClubId.value }
    const held = getCurrentVoiceRoomSession()
    // Whoever didn't choose the channel himself goes on as before: speaking, or listening only.
    const speaks = isChosen || isSpeaker()
    const session = await enterVoiceRoom(target, {
      trtc: kind === 'voice',
      onAdmitted: () => turnTo(channel),
    })
    const isHeld = session === held
    const isThere = () => isNewest() && getCurrentVoiceRoomSession()?.target.roomId === roomId
    const how = { isHeld, sitsDown: !isHeld && speaks }
    if (isThere()) await bindChannelRoomSurface(session, how, isThere)
  }

  async function bindChannelRoomSurface(
    session: VoiceRoomSession,
    { isHeld, sitsDown }: { isHeld: boolean; sitsDown: boolean },
    isThere: () => boolean,
  ): Promise<void> {
    const { target, imGroupId, roomInfo } = session
    const { roomId } = target
    const isVoice = session.kind === 'voice'
    page.roomInfo.value = roomInfo
    mic.showMicState(session.micState)
    page.showAnnouncementPanel.value = !isVoice && Boolean(roomInfo.announcement?.trim())
    options.followRoom(session)

    // The feed joins the room's group, which a room needs that floats before the rest is done. Nobody
    // waits for the members to take part.
    const { ensurePublishedCatalogFresh, refreshAppearance } = useAppearanceStore()
    const looks = Promise.all([
      ensurePublishedCatalogFresh(),
      refreshAppearance({ silent: true }).catch(ignore),
    ])
    void looks.then(() => (isThere() ? loadMembers(roomId) : undefined))
    await Promise.all([
      looks,
      feed.setup({ roomId, imGroupId, welcomeText: roomInfo.welcome_text, isHeld }),
    ])
    if (!isThere()) return
    if (isVoice) {
      if (sitsDown) await autoJoinSelfMicIfAvailable(page)
      // Also for the signals that came before the group was joined.
      if (isThere()) await mic.refreshMicState(roomId)
      if (!isThere()) return
      // Whoever sits down is answered without a question.
      if (!page.selfMicJoined.value) void askSeatAudio(imGroupId)
    }
    feed.applyResolvedChatBubbles()
    if (!isHeld) options.enqueueSelfEnterEffects()
  }

  /** Never fails. `external`: the room itself is being left elsewhere. */
  async function leaveActiveRoomSession({
    external = false,
    ...how
  }: LeaveOptions & { external?: boolean } = {}): Promise<void> {
    enterRequestSeq++
    if (!external) bumpVoiceRoomEnterGeneration()
    letGo()
    page.roomLoading.value = false
    await Promise.allSettled([feed.teardown(), external || leaveCurrentVoiceRoom(how)])
  }

  /** A kick and the end of the connection often come together; the user is told once. */
  const exitToClubHome = singleFlight(
    async (notice: string, logText: string, reason?: string): Promise<void> => {
      logger.warn(logText, { roomId: page.activeRoomId.value, reason })
      tellWhyLeft(notice)
      page.leaveNavigationHandled.value = true
      void leaveActiveRoomSession({ skipLeaveMic: true })
      const clubId = String(page.currentClubId.value)
      await router.push({ name: 'club-home', params: { clubId } })
    },
  )

  const endSubscriptions = [
    onVoiceRoomLeave(({ roomId }) => {
      if (page.roomInfo.value && roomId === page.activeRoomId.value) {
        void leaveActiveRoomSession({ external: true })
      }
    }),
    onVoiceRoomConnectionEvent(({ roomId, notice, reason }) => {
      const isOwn = roomId === page.activeRoomId.value
      if (isOwn) void exitToClubHome(notice, 'TRTC 异常离房', reason)
      return isOwn
    }),
  ]

  // Before the next page is set up, or its own entry would be ended here.
  onBeforeUnmount(() => {
    for (const end of endSubscriptions) end()
    isPageGone = true
    enterRequestSeq++
    if (!page.leaveNavigationHandled.value) void leaveActiveRoomSession()
    // The room before floats, and nobody would see the next one.
    else if (page.roomLoading.value) bumpVoiceRoomEnterGeneration()
  })

  return { enterChannel, leaveActiveRoomSession, exitToClubHome }
}
