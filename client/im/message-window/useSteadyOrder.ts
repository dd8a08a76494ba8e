import { noop, useEventListener, useTimeoutFn } from '@vueuse/core'
import { computed, type Ref } from 'vue'
import type { ConversationEntry } from './conversations'

/**
 * While the pointer is over the list, its rows keep their places and new ones come last: a click must
 * not open another chat. Whoever turns the wheel, types or rests isn't about to click, and would miss
 * who has written last.
 */
export function useSteadyOrder(
  area: Readonly<Ref<HTMLElement | null>>,
  rows: () => ConversationEntry[],
) {
  const {
    isPending: isPointing,
    start: hold,
    stop: release,
  } = useTimeoutFn(noop, 3000, { immediate: false })
  useEventListener(area, 'pointermove', () => hold())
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
