import { tryOnScopeDispose, useIntervalFn } from '@vueuse/core'
import { type MaybeRefOrGetter, shallowRef, toValue } from 'vue'
import { readNumber } from '@/client/core/api/readers'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { identityKeySet, matchesIdentity } from '@/client/core/im/roomIdentity'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import type { UserVolumes } from '@/shared/ipc/TrtcIpc'

interface RoomSpeakingOptions {
  /** All ids of the user; some may be missing. */
  selfMemberIds: MaybeRefOrGetter<readonly unknown[]>
  selfOnMic: MaybeRefOrGetter<boolean>
  micEnabled: MaybeRefOrGetter<boolean>
  /** The system's sound is shared, and counts as speaking. */
  systemLoopback: MaybeRefOrGetter<boolean>
}

const quietestSpeech = 3
const holdMs = 1000
/** The engine's id for the user. */
const self = ''

/** 0 to 100; an engine may also tell a fraction of 1. */
export function normalizeUserVolume(value: unknown): number {
  const volume = Math.max(0, readNumber(value) ?? 0)
  return Math.min(100, Math.round(volume <= 1 ? volume * 100 : volume))
}

/** Who in the room can be heard right now. Stops by itself with its screen. */
export function useRoomSpeaking({ selfMemberIds, ...options }: RoomSpeakingOptions) {
  const speakingIdentitySet = shallowRef<ReadonlySet<string>>(new Set())
  /** When those who speak were last heard, by the engine's ids. */
  const heardAt = new Map<string, number>()
  /** Somebody may fall silent by no longer being reported. */
  const decay = useIntervalFn(showSpeaking, holdMs, { immediate: false })
  let endReports: (() => void) | undefined

  const isSelfAudible = () =>
    toValue(options.selfOnMic) && (toValue(options.micEnabled) || toValue(options.systemLoopback))

  function hear({ userVolumes }: UserVolumes): void {
    for (const { userId, volume } of userVolumes) {
      if (normalizeUserVolume(volume) < quietestSpeech) heardAt.delete(userId.trim())
      else heardAt.set(userId.trim(), performance.now())
    }
    if (!isSelfAudible()) heardAt.delete(self)
    showSpeaking()
  }

  function showSpeaking(): void {
    const heard = [...heardAt].filter(([, at]) => performance.now() - at <= holdMs)
    const ids = heard.flatMap(([id]) => (id === self ? toValue(selfMemberIds) : id))
    const keys = identityKeySet(ids)
    // Whoever watches draws anew with each set, and most reports change nothing.
    const shown = speakingIdentitySet.value
    if (keys.size === shown.size && [...keys].every((key) => shown.has(key))) return
    speakingIdentitySet.value = keys
  }

  function start(): void {
    if (endReports) return
    endReports = getAppBridge()?.trtc.onUserVolumes(hear)
    decay.resume()
  }

  function stop(): void {
    endReports?.()
    endReports = undefined
    decay.pause()
    heardAt.clear()
    showSpeaking()
  }
  tryOnScopeDispose(stop)

  return {
    start,
    stop,
    isMemberSpeaking: (member: RoomMemberView) =>
      matchesIdentity(member, speakingIdentitySet.value),
    /** As `matchesIdentity` takes them. */
    speakingIdentitySet,
  }
}
