import { tryOnScopeDispose, until } from '@vueuse/core'
import { computed, onBeforeUnmount, ref } from 'vue'
import { useRouter } from 'vue-router'
import { keepTrying } from '@/client/core/http/keepTrying'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { getImUserId } from '@/client/core/im/client'
import { singleFlight } from '@/client/core/session/singleFlight'
import { useRoomFeed } from '@/client/im/room/useRoomFeed'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { closeFloatingWindow, leaveCurrentVoiceRoom } from '@/client/voice/handoff/leaveRoom'
import { isOrderRoomRoute } from '@/client/voice/handoff/voiceNavigation'
import { enrichFeedMembers } from '@/client/voice/members/memberViews'
import { autoMicUp } from '@/client/voice/room/autoMicUp'
import { useRemotePlayback } from '@/client/voice/room/useRemotePlayback'
import { useTrtcNetworkQuality } from '@/client/voice/room/useTrtcNetworkQuality'
import { onVoiceRoomConnectionEvent } from '@/client/voice/session/connection'
import { setMicGraceRefreshHandler } from '@/client/voice/session/micState'
import { tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import {
  bumpVoiceRoomEnterGeneration,
  enterVoiceRoom,
  isVoiceRoomEnterSuperseded,
  type LeaveOptions,
  onVoiceRoomLeave,
} from '@/client/voice/session/voiceRoomSession'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { completeOrder } from './end/completion'
import { isOrderOver } from './orderRoles'
import { followEarlierEvents } from './state/earlierEvents'
import { stopOrderRoomFloatingKeeper } from './state/floatingKeeper'
import { handleOrderRoomForcedLeave } from './state/forcedLeave'
import { followMissedCompletion } from './state/imBridge'
import { useOrderEvents } from './useOrderEvents'
import { useOrderMembers } from './useOrderMembers'
import { useOrderPage } from './useOrderPage'
import { useOrderRoomHandoff } from './useOrderRoomHandoff'
import { useOrderRoomLeave } from './useOrderRoomLeave'
import { useWayOut } from './useWayOut'

export type OrderRoom = ReturnType<typeof useOrderRoom>

/** For a room that floats without its page: it no longer follows where the room is left. */
let releaseFloatedRoom = (): void => {}

/**
 * Brings the page of an order into its voice room and out again, or leaves the room floating. What
 * is said here of the room goes on without the page while it floats.
 */
export function useOrderRoom(roomId: number, stopShare: () => Promise<void>) {
  const page = useOrderPage(roomId)
  const { targetId, heldSession, entered, orderNo } = page

  const people = useOrderMembers(page)
  const goOut = useWayOut(orderNo, people.roles)
  const feed = useRoomFeed({
    selfMember: () => people.self.value,
    selfMemberIds: () => people.selfIds.value,
    selfImUserId: getImUserId,
    async onEarlierSignals(signals) {
      // A room that is held already doesn't wait for its order.
      await until(page.order).toBeTruthy()
      followEarlierEvents(signals, orderNo.value, page.order.value)
    },
  })
  const network = useTrtcNetworkQuality()
  const playback = useRemotePlayback({ onError: (message) => showToast(message, 'error') })

  const connecting = ref(false)
  const failed = ref(false)
  /** Grows with every entry and leave: after each wait only the newest entry may go on. */
  let run = 0

  async function enter(): Promise<void> {
    if (!roomId) {
      showToast('订单房 room_id 无效', 'error')
      return
    }
    const own = ++run
    connecting.value = true
    failed.value = false
    // A room that floated is the page's at once, and nobody's talk ends for want of the order.
    const isHeld = heldSession() !== null
    entered.value = isHeld
    stopOrderRoomFloatingKeeper()
    void closeFloatingWindow()
    try {
      await (isHeld ? page.reloadOrder() : page.loadOrder())
      if (own !== run) return
      if (!page.order.value) void keepTrying(page.loadOrder, () => own === run)
      if (isOrderOver(page.order.value)) {
        showToast('订单已结束', 'info')
        return await exitRoom()
      }
      const clubId = people.roles.value.clubId || undefined
      await enterVoiceRoom({ id: targetId, roomId, clubId }, { trtc: true })
      if (own !== run) return
      await settleIn(isHeld)
    } catch (failure) {
      if (own !== run || isVoiceRoomEnterSuperseded(failure)) return
      showToast(getRequestErrorMessage(failure, '订单房进入失败'), 'error')
      failed.value = true
      void tearDown()
    } finally {
      if (own === run) connecting.value = false
    }
  }

  /** All begins at once: the room may float, and lose its page, before the rest is done. */
  async function settleIn(isHeld: boolean): Promise<void> {
    releaseFloatedRoom()
    entered.value = true
    followOrder()
    people.followMembers()
    network.start()
    void useAppearanceStore().ensurePublishedCatalogFresh()
    const { imGroupId = '', roomInfo } = heldSession() ?? {}
    await Promise.all([
      seat(),
      feed
        .setup({ roomId, imGroupId, welcomeText: roomInfo?.welcome_text, isHeld })
        .then(followMissedCompletion),
      people.loadMembers(),
    ])
  }

  async function seat(): Promise<void> {
    if (!(await autoMicUp(roomId))) throw new Error('自动上麦失败，请稍后重试')
  }

  const { followOrder, unfollowOrder } = useOrderEvents({
    page,
    isBuyer: () => people.roles.value.isBuyer,
    onMicOrMemberSignal,
    onCompleted: (isCompleted) =>
      completeOrder({
        isCompleted,
        orderNo: orderNo.value,
        isExam: people.roles.value.isExam,
        stopShare,
        leaveRoom: () => exitRoom(),
      }),
  })

  async function onMicOrMemberSignal(envelope: VoiceRoomUpdateSignal): Promise<void> {
    const context = { envelope, roomId, onForcedLeave: forceLeave }
    const isOwnLeave = await handleOrderRoomForcedLeave(context)
    if (!isOwnLeave) await people.readAgain()
  }

  setMicGraceRefreshHandler(people.readAgain)
  tryOnScopeDispose(() => setMicGraceRefreshHandler(null))

  /** Lets go of the room and leaves it; `external`: it is being left elsewhere. Never fails. */
  async function tearDown({
    external = false,
    ...how
  }: LeaveOptions & { external?: boolean } = {}): Promise<void> {
    run++
    if (connecting.value && !external) bumpVoiceRoomEnterGeneration()
    connecting.value = false
    entered.value = false
    network.stop()
    people.forgetMembers()
    handoff.forget()
    stopOrderRoomFloatingKeeper()
    releaseFloatedRoom()
    unfollowOrder()
    const isHeld = !external && heldSession() !== null
    await Promise.allSettled([feed.teardown(), isHeld && leaveCurrentVoiceRoom(how)])
  }

  /** The next page needn't wait until the server has let the user go. */
  async function exitRoom(how?: LeaveOptions): Promise<void> {
    void tearDown(how)
    await goOut()
  }

  /** A kick and the end of the connection often come together; the user is told once. */
  const forceLeave = singleFlight(async (message: string): Promise<void> => {
    tellWhyLeft(message)
    await exitRoom({ skipLeaveMic: true })
  })
  const handoff = useOrderRoomHandoff({ page, members: people.members, forceLeave })
  useOrderRoomLeave({ entered, handoff })

  // They also come while the page is gone and its room floats.
  const endLeaves = onVoiceRoomLeave((left) => {
    if (left.targetId === targetId && entered.value) void tearDown({ external: true })
  })
  const endConnectionEvents = onVoiceRoomConnectionEvent((event) => {
    const isOwn = event.roomId === roomId
    if (isOwn) void forceLeave(event.notice)
    return isOwn
  })

  void enter()
  // Whoever opens the room again after a failure, from wherever, wants to get in.
  const endRetries = useRouter().afterEach((to) => {
    if (failed.value && isOrderRoomRoute(to) && Number(to.params.orderRoomId) === roomId)
      void enter()
  })
  // Before the next page is set up, or what that one follows would be ended here.
  onBeforeUnmount(() => {
    endConnectionEvents()
    endRetries()
    if (handoff.isFloated()) {
      run++
      releaseFloatedRoom()
      releaseFloatedRoom = endLeaves
    } else {
      endLeaves()
      void tearDown()
    }
  })

  return {
    ...page,
    ...people,
    connecting,
    failed,
    enter,
    network,
    playback,
    feed,
    shownFeed: computed(() => enrichFeedMembers(feed.feed.value, people.members.value)),
    /** Messages can be written. */
    chatInRoom: computed(() => entered.value && feed.imReady.value),
    floatRoom: handoff.floatRoom,
    exitRoom,
  }
}
