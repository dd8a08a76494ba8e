import { useEventListener } from '@vueuse/core'
import { computed, type Ref, ref } from 'vue'
import type { ConversationEntry } from './conversations'

/**
 * While the pointer is over the list, its rows keep their places and new ones come last: a click must
 * not open another chat. Whoever turns the wheel or types isn't about to click.
 */
export function useSteadyOrder(
  area: Readonly<Ref<HTMLElement | null>>,
  rows: () => ConversationEntry[],
) {
  const isPointing = ref(false)
  const release = () => {
    isPointing.value = false
  }
  useEventListener(area, 'pointermove', () => {
    isPointing.value = true
  })
  useEventListener(area, ['pointerleave', 'wheel'], release, { passive: true })
  useEventListener('keydown', release)

  return computed<ConversationEntry[]>((before) => {
    if (!isPointing.value || !before) return rows()
    const places = new Map(before.map(({ conversationId }, place) => [conversationId, place]))
    const placeOf = ({ conversationId }: ConversationEntry) =>
      places.get(conversationId) ?? places.size
    return rows().toSorted((one, other) => placeOf(one) - placeOf(other))
  })
}
