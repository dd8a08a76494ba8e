import { computed, ref } from 'vue'
import type { GiftEffectItem } from './giftEffectItem'
import { latestWaiting } from './latestWaiting'

export type GiftEffectQueue = ReturnType<typeof useGiftEffectQueue>

/** The animations of a room's gifts, in the order in which they were given. */
export function useGiftEffectQueue() {
  /** The first one plays. */
  const items = ref<GiftEffectItem[]>([])
  const current = computed(() => items.value.at(0))
  const hasPending = computed(() => items.value.length > 0)
  const takenKeys = new Set<string>()

  /** An item with a key that was there before is left out. */
  function enqueue(item: GiftEffectItem, givenKey = ''): void {
    const key = givenKey.trim()
    if (!item.url.trim() || takenKeys.has(key)) return
    if (key) takenKeys.add(key)
    const ordered = [...items.value, item].toSorted((one, other) => one.ts - other.ts)
    items.value = [...ordered.slice(0, 1), ...latestWaiting(ordered.slice(1))]
  }

  function advance(): void {
    items.value = items.value.slice(1)
  }

  function reset(): void {
    items.value = []
    takenKeys.clear()
  }

  return { items, current, hasPending, enqueue, advance, reset }
}
