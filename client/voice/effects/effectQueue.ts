import { computed, ref } from 'vue'
import { pending } from '@/client/core/pending'

/** An animation for somebody who comes in. */
export interface EntranceEffectItem {
  id: string
  kind: 'entrance' | 'vehicle'
  url: string
  /** When they came, in seconds since the epoch. */
  priorityTs: number
  uid?: number
  /** The entrance shows name, picture and level of the member. */
  nickname?: string
  avatarUrl?: string
  memberLevel?: number
  isDev?: boolean
  /** Both kinds name the vehicle. */
  vehicleName?: string
}

interface EffectQueueOptions {
  /** Whoever was seen once isn't shown again until the queue is reset. */
  sessionDedupe?: boolean
}

type Batch = readonly EntranceEffectItem[]

export type EffectQueue = ReturnType<typeof useEffectQueue>

export const useEffectQueue = pending((_options?: EffectQueueOptions) => ({
  /** The first one plays. */
  items: ref<EntranceEffectItem[]>([]),
  current: computed((): EntranceEffectItem | undefined => undefined),
  hasPending: computed(() => false),
  /** Rises when queued items change in place. */
  tick: ref(0),
  /** Nobody waits twice. */
  enqueueBatch(_items: Batch, _uid?: number): void {},
  advance(): void {},
  markPlayed(_uid: number): void {},
  /** The member looks different now, also while the animation plays. */
  refreshByUid(_uid: number, _changes: Partial<EntranceEffectItem>): void {},
  reset(): void {},
}))

/** Entrances and vehicles play side by side. */
export const useChannelEffectQueues = pending((options?: EffectQueueOptions) => ({
  entrance: useEffectQueue(options),
  vehicle: useEffectQueue(options),
  /** Each item goes to the queue of its kind. */
  enqueueBatch(_items: Batch, _uid?: number): void {},
  reset(): void {},
}))
