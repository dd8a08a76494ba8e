import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { normalizeListResult } from '../api/listResult'
import { getTalentOrderList } from '../api/talent'
import { singleFlight } from '../session/singleFlight'
import { useSounds } from '../sound/useSounds'

interface CountOptions {
  /** A rise plays no sound. */
  silent?: boolean
}

const pendingAccept = 0
const accepted = 1

/** The count on the orders badge: what waits for the talent, or is under way. */
export const useOrderUnreadStore = defineStore('orderUnread', () => {
  const rawCount = ref(0)
  const count = computed(() => Math.max(0, rawCount.value))
  let lastKnown: number | undefined

  function setCount(value: number, { silent }: CountOptions = {}): void {
    const next = Number.isFinite(value) ? Math.max(0, Math.trunc(value)) : 0
    if (!silent && lastKnown !== undefined && next > lastKnown) useSounds().playOrderSound()
    lastKnown = next
    rawCount.value = next
  }

  const refreshPendingAcceptCount = singleFlight(async (options?: CountOptions): Promise<void> => {
    try {
      const [waiting, underWay] = await Promise.all([
        countOrders(pendingAccept),
        countOrders(accepted),
      ])
      setCount(waiting + underWay, options)
    } catch {
      setCount(0, options)
    }
  })

  function clearBadge(): void {
    setCount(0, { silent: true })
    void refreshPendingAcceptCount({ silent: true })
  }

  return { rawCount, count, setCount, refreshPendingAcceptCount, clearBadge }
})

async function countOrders(status: number): Promise<number> {
  const answer = await getTalentOrderList({ role: 'talent', status, page: 1, size: 30 })
  return normalizeListResult(answer).total
}
