import { noop, useEventListener, useTimeoutFn } from '@vueuse/core'
import { computed, type Ref, ref } from 'vue'
import type { ConversationEntry } from './conversations'

/**
 * A click must not open another chat than the one under the pointer. While that moves over the list,
 * all rows keep their places and new ones come last. Once it rests, only its own row does, or the user
 * would miss who has written last; so it is for whoever turns the wheel. Rows name their conversation
 * as `data-chat`.
 */
export function useSteadyOrder(
  area: Readonly<Ref<HTMLElement | null>>,
  rows: () => ConversationEntry[],
) {
  const pointed = ref<string>()
  const {
    isPending: isPointing,
    start: hold,
    stop: release,
  } = useTimeoutFn(noop, 3000, { immediate: false })
  // The list may have moved, and not the pointer.
  useEventListener(area, ['pointerover', 'pointermove', 'pointerdown'], ({ target }: Event) => {
    const row = target instanceof Element && target.closest<HTMLElement>('[data-chat]')
    pointed.value = row ? row.dataset.chat : undefined
    hold()
  })
  useEventListener(area, 'wheel', release, { passive: true })

  function forget(): void {
    pointed.value = undefined
    release()
  }
  useEventListener(area, 'pointerleave', forget)
  useEventListener('keydown', forget)

  return computed<ConversationEntry[]>((before) => {
    const now = rows()
    if (!before) return now
    const places = new Map(before.map(({ conversationId }, place) => [conversationId, place]))
    const placeOf = ({ conversationId }: ConversationEntry) =>
      places.get(conversationId) ?? places.size
    if (isPointing.value) return now.toSorted((one, other) => placeOf(one) - placeOf(other))

    const own = now.find(({ conversationId }) => conversationId === pointed.value)
    return own ? now.filter((row) => row !== own).toSpliced(placeOf(own), 0, own) : now
  })
}
