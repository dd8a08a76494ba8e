import { tryOnScopeDispose } from '@vueuse/core'
import { type Ref, shallowRef, watch } from 'vue'
import { onImMessagesReceived } from '@/client/core/im/events'
import { isSameImUser } from '@/client/core/im/ids'
import { isMessageInGroup } from '@/client/core/im/messages'
import { identityKeysOf, matchesIdentity } from '@/client/core/im/roomIdentity'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { parseVoiceSeatAudio, type VoiceSeatAudioSignal } from '@/client/im/signals/seatAudio'
import { answerSeatAudio } from '@/client/voice/session/answerSeatAudio'
import { tellSeatAudio } from '@/client/voice/session/tellSeatAudio'

interface SeatAudioOptions {
  selfOnMic: Readonly<Ref<boolean>>
  /** Empty while the page holds no room: nothing is sent or heard then. */
  getImGroupId: () => string
  /** Somebody has sat down or stood up. */
  onSeatChange: () => void
}

/** In milliseconds; what happens within a delay goes out as one message. */
const delays = { change: 50, newcomer: 200, seated: 300 }

/** Those who sit tell one another whether they can be heard and can hear. */
export function useVoiceCustomMsg({ selfOnMic, getImGroupId, onSeatChange }: SeatAudioOptions) {
  const voice = () => usePreferences().preferences.voice
  /** Only who says so is muted: whoever talks by key is silent for the engine most of the time. */
  const micMutedKeys = shallowRef<ReadonlySet<string>>(new Set())
  const speakerMutedKeys = shallowRef<ReadonlySet<string>>(new Set())
  let timer: ReturnType<typeof setTimeout> | undefined
  let waitingSeat: VoiceSeatAudioSignal['seat']

  const send = (seat?: VoiceSeatAudioSignal['seat']) => tellSeatAudio(getImGroupId(), seat)

  function schedule(delay: number, seat = waitingSeat): void {
    deactivate()
    waitingSeat = seat
    timer = setTimeout(() => {
      const told = waitingSeat
      waitingSeat = undefined
      if (selfOnMic.value) void send(told)
    }, delay)
  }

  /** What waits to be sent was meant for the room that the page lets go of. */
  function deactivate(): void {
    clearTimeout(timer)
    waitingSeat = undefined
  }

  watch([() => voice().micEnabled, () => voice().speakerEnabled], () => {
    if (selfOnMic.value) schedule(delays.change)
  })
  watch(selfOnMic, (isSeated) => {
    if (isSeated) return schedule(delays.seated, 'join')
    deactivate()
    void send('leave')
  })

  function follow(message: NormalizedImMessage): void {
    if (message.isSelf || !isMessageInGroup(message, getImGroupId())) return
    const signal = parseVoiceSeatAudio(message)
    const sender = message.from?.trim()
    // Nobody speaks for somebody else.
    if (!signal || !sender || (signal.uid && !isSameImUser(signal.uid, sender))) return
    mark(micMutedKeys, sender, !signal.mic)
    mark(speakerMutedKeys, sender, !signal.speaker)
    if (signal.seat) onSeatChange()
    if (signal.seat === 'join' && selfOnMic.value) schedule(delays.newcomer)
    if (signal.asks) answerSeatAudio()
  }

  const endMessages = onImMessagesReceived((messages) => messages.forEach(follow))
  tryOnScopeDispose(() => {
    endMessages()
    deactivate()
  })

  return {
    isRemoteMicMuted: (member: RoomMemberView) => matchesIdentity(member, micMutedKeys.value),
    isRemoteSpeakerMuted: (member: RoomMemberView) =>
      matchesIdentity(member, speakerMutedKeys.value),
    /** For another room. */
    reset(): void {
      deactivate()
      micMutedKeys.value = new Set()
      speakerMutedKeys.value = new Set()
    },
  }
}

/** Whoever watches draws anew with each set, so one without news stays. */
function mark(set: Ref<ReadonlySet<string>>, userId: string, isMember: boolean): void {
  const keys = identityKeysOf(userId)
  if ([...keys].every((key) => set.value.has(key) === isMember)) return
  const others = [...set.value].filter((key) => !keys.has(key))
  set.value = new Set(isMember ? [...others, ...keys] : others)
}
