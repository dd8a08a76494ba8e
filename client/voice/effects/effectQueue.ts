import { computed, ref } from 'vue'
import { latestWaiting } from './latestWaiting'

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

export function useEffectQueue({ sessionDedupe = false }: EffectQueueOptions = {}) {
  /** The first one plays. */
  const items = ref<EntranceEffectItem[]>([])
  const current = computed(() => items.value.at(0))
  const hasPending = computed(() => items.value.length > 0)
  const played = new Set<number>()

  const itemsOf = (uid: number) => items.value.filter((item) => item.uid === uid)

  /** Nobody waits twice. */
  function enqueueBatch(batch: Batch, uid?: number): void {
    if (uid !== undefined && (played.has(uid) || itemsOf(uid).length > 0)) return
    const waiting = [...items.value.slice(1), ...batch]
    const ordered = waiting.toSorted((one, other) => one.priorityTs - other.priorityTs)
    items.value = [...items.value.slice(0, 1), ...latestWaiting(ordered)]
  }

  /** Whoever has left isn't welcomed any more; what plays already plays on. */
  function dropWaiting(uid: number): void {
    items.value = items.value.filter((item, place) => place === 0 || item.uid !== uid)
  }

  function advance(): void {
    items.value = items.value.slice(1)
  }

  function markPlayed(uid: number): void {
    if (sessionDedupe) played.add(uid)
  }

  /** The member looks different now, also while the animation plays. */
  function refreshByUid(uid: number, changes: Partial<EntranceEffectItem>): void {
    for (const item of itemsOf(uid)) Object.assign(item, changes)
  }

  function reset(): void {
    items.value = []
    played.clear()
  }

  return {
    items,
    current,
    hasPending,
    enqueueBatch,
    dropWaiting,
    advance,
    markPlayed,
    refreshByUid,
    reset,
  }
}

/** Entrances and vehicles play side by side. */
export function useChannelEffectQueues(options?: EffectQueueOptions) {
  const entrance = useEffectQueue(options)
  const vehicle = useEffectQueue(options)

  /** Each item goes to the queue of its kind. */
  function enqueueBatch(batch: Batch, uid?: number): void {
    const ofKind = (kind: EntranceEffectItem['kind']) => batch.filter((item) => item.kind === kind)
    entrance.enqueueBatch(ofKind('entrance'), uid)
    vehicle.enqueueBatch(ofKind('vehicle'), uid)
  }

  function dropWaiting(uid: number): void {
    entrance.dropWaiting(uid)
    vehicle.dropWaiting(uid)
  }

  function reset(): void {
    entrance.reset()
    vehicle.reset()
  }

  return { entrance, vehicle, enqueueBatch, dropWaiting, reset }
}
