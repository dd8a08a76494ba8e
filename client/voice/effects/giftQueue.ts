import { computed, ref } from 'vue'
import { pending } from '@/client/core/pending'
import type { GiftEffectItem } from './giftEffectItem'

export type GiftEffectQueue = ReturnType<typeof useGiftEffectQueue>

/** The animations of a room's gifts, in the order in which they were given. */
export const useGiftEffectQueue = pending((_mostWaiting = 6) => ({
  /** The first one plays. */
  items: ref<GiftEffectItem[]>([]),
  current: computed((): GiftEffectItem | undefined => undefined),
  hasPending: computed(() => false),
  /** An item with a key that was there before is left out. */
  enqueue(_item: GiftEffectItem, _key?: string): void {},
  advance(): void {},
  reset(): void {},
}))
