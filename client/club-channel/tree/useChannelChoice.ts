import { tryOnScopeDispose, until } from '@vueuse/core'
import { computed, watch } from 'vue'
import { useRouter } from 'vue-router'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { isRefusedByServer } from '@/client/core/http/apiError'
import { untilBack } from '@/client/core/http/onceOnline'
import { useImStore } from '@/client/core/im/store'
import type { useChannelScreenShare } from '@/client/screen-share/useChannelScreenShare'
import { confirmLeave, confirmMove } from '@/client/voice/handoff/confirmLeave'
import { awaitingChannel, takeAwaitingChannel } from '@/client/voice/handoff/followMove'
import { movingEndsShare, switchingEndsShare } from '@/client/voice/handoff/leaveFloatedRoom'
import { type ChannelEntry, resolveChannel } from '@/client/voice/members/channels'
import { isSpeaker } from '@/client/voice/session/micState'
import { getCurrentVoiceRoomSession, isClubVoiceSession } from '@/client/voice/session/state'
import { getEnteringVoiceRoomTarget } from '@/client/voice/session/voiceRoomSession'
import { errorText } from '@/shared/utils/errorText'
import type { ChannelPage } from '../channelPage'
import { logger } from '../log'
import type { useChannelRoomSession } from '../room/useChannelRoomSession'
import { usePasswordGate } from './usePasswordGate'

interface ChannelChoiceOptions {
  page: ChannelPage
  room: Pick<ReturnType<typeof useChannelRoomSession>, 'enterChannel' | 'leaveActiveRoomSession'>
  screenShare: Pick<ReturnType<typeof useChannelScreenShare>, 'hasLocalScreenShare'>
  reloadChannels: () => Promise<void>
}

export interface OpenChannelOptions {
  /** The user was let in. A room that asks for its password all the same opens the gate. */
  skipPasswordGate?: boolean
  /** Somebody else has chosen the channel for him. */
  isMoved?: boolean
}

const leaveQuestion = {
  title: '退出频道将关闭屏幕分享',
  description: '当前房间还有正在进行的屏幕分享，退出频道会同时关闭屏幕分享并结束其他人的观看。',
  confirmLabel: '退出并关闭',
}

/** How the user gets from channel to channel, past passwords and their own shared screen. */
export function useChannelChoice({
  page,
  room,
  screenShare,
  reloadChannels,
}: ChannelChoiceOptions) {
  const router = useRouter()
  const { activeChannelId, activeRoomId, channelGroups, currentClubId, focusedChannelId } = page
  const gate = usePasswordGate({ onVerified: openChannel })

  /**
   * Back to the room that went on without the page, or to where the user was moved meanwhile, else to
   * where the club receives visitors.
   */
  async function enterOnArrival(): Promise<void> {
    const session = getCurrentVoiceRoomSession()
    const held = isClubVoiceSession(session) ? session : null
    const isOfClub = !held || held.target.clubId === currentClubId.value
    const moved = takeAwaitingChannel(currentClubId.value)
    const roomName = moved ? undefined : held?.roomInfo.room_name
    const target = moved ?? held?.target
    const channel = isOfClub && resolveChannel(channelGroups.value, target, { roomName })
    if (!channel) return room.leaveActiveRoomSession()
    if (target) gate.admitTo(channel.roomId)
    if (moved) return openChannel(channel, { skipPasswordGate: true, isMoved: true })
    page.enteredChannel.value = channel
    if (gate.needsPassword(channel)) gate.openPasswordGate(channel)
    // A manager may have made it a text channel meanwhile, and the user is still on air.
    else await enterOrAsk(held ? { ...channel, kind: 'voice' } : channel)
  }

  watch(awaitingChannel, (moved) => {
    if (moved && page.enteredChannel.value) void enterOnArrival()
  })

  /** Shown without its room, which couldn't be entered. */
  const isEmpty = (channel: ChannelEntry): boolean =>
    page.enteredChannel.value === channel && !page.roomInfo.value && !page.roomLoading.value

  async function fill(channel: ChannelEntry, isChosen: boolean): Promise<void> {
    await untilBack()
    await until(() => useImStore().isOnline).toBe(true)
    if (isEmpty(channel)) await enterOrAsk(channel, { isChosen, isRepeated: true })
  }

  /** A room whose password has changed, or that was locked just now, asks for it too. */
  async function enterOrAsk(
    channel: ChannelEntry,
    { isChosen = true, isRepeated = false } = {},
  ): Promise<void> {
    const before = page.roomInfo.value && page.enteredChannel.value
    const spoke = isSpeaker()
    let hasFailed = false
    await room.enterChannel(channel, {
      isChosen,
      onEnterFailed: (failure) => {
        hasFailed = true
        const asks = errorText(failure).includes('密码')
        if (asks) gate.openPasswordGate(channel)
        // Its messages may come by themselves, but nobody is taken into a voice room without a click.
        if (channel.kind !== 'voice' && !isRefusedByServer(failure)) void fill(channel, isChosen)
        return asks || (isRepeated && !isRefusedByServer(failure))
      },
    })
    // Some rooms refuse the user only once he has left the one before: there he goes on.
    const isOut = hasFailed && page.enteredChannel.value === channel
    if (isOut && before && before.id !== channel.id) await enterOrAsk(before, { isChosen: spoke })
  }

  /** A channel whose kind has changed is another one for who is in it still. */
  const isChannelEntered = ({ id, roomId, kind }: ChannelEntry): boolean =>
    id === (getEnteringVoiceRoomTarget()?.id ?? activeChannelId.value) &&
    (page.roomLoading.value ||
      !roomId ||
      (page.roomInfo.value !== null && page.isVoiceChannel.value === (kind === 'voice')))

  /** The first click shows what the second one does. */
  async function focusChannel(channel: ChannelEntry): Promise<void> {
    reloadChannels().catch((failure) =>
      logger.warn('切换频道时刷新频道人数失败', {
        clubId: currentClubId.value,
        channelId: channel.id,
        error: errorText(failure),
      }),
    )
    if (channel.id !== focusedChannelId.value) focusedChannelId.value = channel.id
    else if (!isChannelEntered(channel)) await openChannel(channel)
  }

  async function openChannel(
    channel: ChannelEntry,
    { skipPasswordGate = false, isMoved = false }: OpenChannelOptions = {},
  ): Promise<void> {
    if (!skipPasswordGate && gate.needsPassword(channel)) {
      gate.openPasswordGate(channel)
      return
    }
    const isSwitch = activeRoomId.value > 0 && activeRoomId.value !== channel.roomId
    const question = isMoved ? movingEndsShare(channel.name) : switchingEndsShare
    if (!isSwitch || (await agreesToEndShare(() => confirmMove(question))))
      await enterOrAsk(channel, { isChosen: !isMoved })
  }

  async function leaveVoiceChannel(): Promise<void> {
    if (!(await agreesToEndShare(() => confirmLeave(leaveQuestion)))) return
    void room.leaveActiveRoomSession()
    await router.push({ name: 'club-home', params: { clubId: String(currentClubId.value) } })
  }
  const endRequests = getAppBridge()?.floating.onLeaveRoomRequest(() => void leaveVoiceChannel())
  let isAsking = false
  tryOnScopeDispose(() => {
    endRequests?.()
    // The room and its share go on without the page, which can enter no other any more.
    if (isAsking) useAppConfirmDialogHost().close(false)
  })

  /** The share ends with its room; who shares nothing isn't asked. */
  async function agreesToEndShare(confirm: () => Promise<boolean>): Promise<boolean> {
    if (!screenShare.hasLocalScreenShare.value) return true
    isAsking = true
    const isAgreed = await confirm()
    isAsking = false
    return isAgreed
  }

  return {
    ...gate,
    enterOnArrival,
    focusChannel,
    openChannel,
    leaveVoiceChannel,
    channelListHighlightId: computed(() => focusedChannelId.value || activeChannelId.value),
    /** The channel that one more click would enter; empty for none. */
    enterHintChannelId: computed(() => {
      const focused = page.listedChannels.value.find(({ id }) => id === focusedChannelId.value)
      const isHinted = focused && !isChannelEntered(focused) && !gate.passwordDialogOpen.value
      return isHinted ? focused.id : ''
    }),
  }
}
