/*
 * Keeps a map from session id to the latest picture of that share. A computed id decides whether a
 * share may be grabbed; while there is one, a timer asks the caller for a frame each second, and
 * pausing skips the grab but leaves the last picture.
 */
import { useIntervalFn } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import { singleFlight } from '@/client/core/session/singleFlight'
import type { ShareCard } from '../api/records'

interface ShownCards {
  cards: readonly ShareCard[]
  currentViewSessionId?: string
  previewSessionId?: string
  playerSessionId?: string
  getPreviewFrame?: () => Promise<string | null>
}

/** The cards' pictures: a new one each second of the share that the user watches or runs. */
export function useCardPreviews(shown: ShownCards) {
  const frames = ref<ReadonlyMap<string, string>>(new Map())
  /** The user no longer sees their own share, and shares on. */
  const isPaused = ref(false)

  // Undefined stops the timer: the card is gone, isn't streaming, or is neither the user's own nor
  // the one being watched.
  const grabbed = computed(() => {
    const id = shown.previewSessionId
    const card = shown.cards.find(({ sessionId }) => sessionId === id)
    return card?.isStreaming && (card.isSelf || id === shown.currentViewSessionId) ? id : undefined
  })

  const grab = singleFlight(async () => {
    const id = grabbed.value
    if (!id || isPaused.value) return
    const frame = await shown.getPreviewFrame?.()
    // The share can change while the frame is awaited, and a late frame must not end up under
    // another card.
    if (frame && id === grabbed.value) frames.value = new Map(frames.value).set(id, frame)
  })
  const polling = useIntervalFn(grab, 1000, { immediate: false, immediateCallback: true })
  watch(grabbed, (id) => (id ? polling.resume() : polling.pause()), { immediate: true })

  watch(
    () => shown.cards.map(({ sessionId }) => sessionId),
    (present) => {
      frames.value = new Map([...frames.value].filter(([id]) => present.includes(id)))
    },
  )
  watch(
    () => shown.playerSessionId,
    () => {
      isPaused.value = false
    },
  )

  function setPaused(next: boolean): void {
    isPaused.value = next
    // Shows a fresh picture without waiting for the next tick.
    if (!next) void grab()
  }

  return { frames, isPaused, setPaused }
}
