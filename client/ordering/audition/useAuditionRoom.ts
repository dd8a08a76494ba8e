import { useTimeoutFn } from '@vueuse/core'
import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { getImUserId } from '@/client/core/im/client'
import { logError } from '@/client/core/log/logger'
import { useRoomFeed } from '@/client/im/room/useRoomFeed'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isOutOfRoom } from '@/client/im/signals/senderRules'
import { enrichFeedMembers } from '@/client/voice/members/memberViews'
import { autoMicUp } from '@/client/voice/room/autoMicUp'
import { useVoiceRoomSignalBinder } from '@/client/voice/room/useVoiceRoomSignalBinder'
import { leaveIfPutOut } from '@/client/voice/session/connection'
import {
  getActiveVoiceSession,
  getCurrentVoiceRoomSession,
  type VoiceRoomSession,
} from '@/client/voice/session/state'
import { tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import {
  bumpVoiceRoomEnterGeneration,
  enterVoiceRoom,
  getEnteringVoiceRoomTarget,
  isVoiceRoomEnterSuperseded,
  leaveVoiceRoom,
  onVoiceRoomLeave,
} from '@/client/voice/session/voiceRoomSession'
import {
  classifyLeaveReason,
  isOwnLeave,
  leaveNoticeText,
} from '@/client/voice/signals/leaveReason'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { logger } from './log'
import { useAuditionMembers } from './useAuditionMembers'

interface AuditionRoomOptions {
  /** 0: there is none to enter. */
  audioRoomId: () => number
  clubId: () => number
  buyerUid: () => number
  onEntered: () => void
  /** Neither the first try nor the second has led into the room. */
  onEnterFailed: () => void
  onSessionLost: () => void
  onRoomDestroyed: () => void
}

const retryAfterMs = 800
/** A room that is lost so soon is entered again. */
const earlyMs = 6000

const auditionRoomId = (roomId: number) => `audition-room-${roomId}`

/** Brings its screen into an audition room, and out of it when the screen goes. */
export function useAuditionRoom({ audioRoomId, ...options }: AuditionRoomOptions) {
  const phase = ref<'idle' | 'entering' | 'ready' | 'error'>('idle')
  const errorText = ref('')
  /** The room of the newest entry. */
  const roomId = ref(0)
  /** Grows with every entry and leave: after each wait only the newest entry may go on. */
  let run = 0
  let enteredAt = 0
  let isRetried = false

  function heldSession(): VoiceRoomSession | null {
    const session = getActiveVoiceSession()
    return session?.target.id === auditionRoomId(roomId.value) ? session : null
  }
  const session = computed(() => (phase.value === 'ready' ? heldSession() : null))

  const people = useAuditionMembers({ session, buyerUid: options.buyerUid })
  const feed = useRoomFeed({
    selfMember: () => people.self.value,
    selfMemberIds: () => people.selfIds.value,
    selfImUserId: getImUserId,
  })
  const signals = useVoiceRoomSignalBinder({
    getRoomId: () => roomId.value,
    getHandlers: () => ({
      onMicUpdate: people.readAgain,
      onMemberChange,
      onAdminChange: null,
      onRoomDestroy: options.onRoomDestroyed,
      onScreenShare: null,
      onOrderEvent: null,
    }),
  })

  /** Whoever gives the request up on another device is put out, and mustn't go on talking. */
  async function onMemberChange(signal: VoiceRoomUpdateSignal): Promise<void> {
    if (!isOwnLeave(signal)) return people.readAgain()
    const stay = { ...signal, roomId: roomId.value, hasActiveSessionInRoom: true }
    if (classifyLeaveReason(stay) === 'ignore') return leaveIfPutOut(isOutOfRoom)
    tellWhyLeft(leaveNoticeText(signal.data) ?? '已离开试音房')
    await leaveVoiceRoom({ skipLeaveMic: true })
  }

  async function enter(): Promise<void> {
    const id = audioRoomId()
    if (!id || phase.value === 'entering' || phase.value === 'ready') return
    const own = ++run
    roomId.value = id
    phase.value = 'entering'
    errorText.value = ''
    try {
      const target = { id: auditionRoomId(id), roomId: id, clubId: options.clubId() || undefined }
      const entered = await enterVoiceRoom(target, { trtc: true })
      if (own !== run) return
      phase.value = 'ready'
      enteredAt = performance.now()
      await settleIn(entered)
      if (own !== run) return
      isRetried = false
      options.onEntered()
    } catch (failure) {
      if (own !== run) return
      void leave()
      if (isVoiceRoomEnterSuperseded(failure)) {
        options.onSessionLost()
        return
      }
      logError(logger, failure, { step: '试音房进入失败', roomId: id })
      tryAgain(failure)
    }
  }

  async function settleIn({ imGroupId, roomInfo }: VoiceRoomSession): Promise<void> {
    signals.bind(imGroupId)
    people.followMembers()
    void useAppearanceStore().ensurePublishedCatalogFresh()
    await Promise.all([
      takeSeat(),
      feed.setup({ roomId: roomId.value, imGroupId, welcomeText: roomInfo.welcome_text }),
      people.loadMembers(),
    ])
  }

  async function takeSeat(): Promise<void> {
    const isSeated = await autoMicUp(roomId.value)
    if (!isSeated && session.value) logger.warn('试音房自动上麦失败，保持收听态')
  }

  /** By itself only once; then it is up to the user. */
  function tryAgain(failure?: unknown): void {
    if (!isRetried) {
      isRetried = true
      retry.start()
      return
    }
    errorText.value = getRequestErrorMessage(failure, '试音房进入失败')
    phase.value = 'error'
    options.onEnterFailed()
  }
  const retry = useTimeoutFn(
    () => {
      // The microphone isn't taken back from a room that the user has gone to meanwhile.
      if (getCurrentVoiceRoomSession() || getEnteringVoiceRoomTarget()) options.onSessionLost()
      else void enter()
    },
    retryAfterMs,
    { immediate: false },
  )

  /** Lets go of the room, and leaves it unless that was done elsewhere. Never fails. */
  async function leave(): Promise<void> {
    run++
    retry.stop()
    if (getEnteringVoiceRoomTarget()?.id === auditionRoomId(roomId.value)) {
      bumpVoiceRoomEnterGeneration()
    }
    phase.value = 'idle'
    signals.unbind()
    people.forgetMembers()
    await Promise.allSettled([feed.teardown(), heldSession() && leaveVoiceRoom()])
  }

  const endLeaves = onVoiceRoomLeave(({ targetId }) => {
    if (phase.value !== 'ready' || targetId !== auditionRoomId(roomId.value)) return
    const isEarly = performance.now() - enteredAt < earlyMs
    const isTaken = getEnteringVoiceRoomTarget() !== undefined
    logger.warn('试音房会话已被外部退出', { roomId: roomId.value, isEarly, isTaken })
    void leave()
    if (isTaken || !isEarly) options.onSessionLost()
    else tryAgain()
  })

  watch(
    audioRoomId,
    () => {
      void leave()
      isRetried = false
      void enter()
    },
    { immediate: true },
  )
  // Before the next panel is set up, whose own entry would be ended here.
  onBeforeUnmount(() => {
    endLeaves()
    void leave()
  })

  return {
    ...people,
    roomId,
    phase,
    errorText,
    feed,
    shownFeed: computed(() => enrichFeedMembers(feed.feed.value, people.members.value)),
    /** Messages can be written. */
    canWrite: computed(() => phase.value === 'ready' && feed.imReady.value),
    enter,
    leave,
  }
}
