import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { getTalentOrderList, TalentOrderRole, TalentOrderStatus } from '../api/talentOrder'
import { onceOnline } from '../http/onceOnline'
import { singleFlight } from '../session/singleFlight'
import { useSounds } from '../sound/useSounds'

interface CountOptions {
  /** A rise plays no sound. */
  silent?: boolean
}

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
        countOrders(TalentOrderStatus.PENDING_ACCEPT),
        countOrders(TalentOrderStatus.ACCEPTED),
      ])
      setCount(waiting + underWay, options)
    } catch (failure) {
      // A count that fell to none would sound as if new orders had come with the next one.
      onceOnline(failure, () => refreshPendingAcceptCount(options))
    }
  })

  function clearBadge(): void {
    rawCount.value = 0
    void refreshPendingAcceptCount({ silent: true })
  }

  return { rawCount, count, setCount, refreshPendingAcceptCount, clearBadge }
})

async function countOrders(status: TalentOrderStatus): Promise<number> {
  const query = { role: TalentOrderRole.TALENT, status, page: 1, size: 30 }
  const { total, list } = await getTalentOrderList(query)
  return total || list.length
}
