import { computed, type Ref, watch } from 'vue'
import { countdownAt, useCountdownClock } from './countdown'
import type { CsDispatchListEntry } from './useCsDispatchList'

const pauseMs = 10_000

/** Once the time of a listed request is up, only the server knows what has become of it. */
export function useExpiryReload(
  items: Readonly<Ref<readonly CsDispatchListEntry[]>>,
  reload: () => unknown,
): void {
  const now = useCountdownClock()
  const isOver = (entry: CsDispatchListEntry) =>
    entry.kind === 'request' &&
    entry.request.canOperate &&
    countdownAt(entry.request.expireAtMs, now.value.getTime()).isExpired
  const expired = computed(() => items.value.filter(isOver).length)

  let reloadedAt = Number.NEGATIVE_INFINITY
  watch(expired, (count) => {
    if (count === 0 || performance.now() - reloadedAt < pauseMs) return
    reloadedAt = performance.now()
    reload()
  })
}
