import { useEventListener } from '@vueuse/core'
import { onMounted, onUnmounted, type Ref, watch } from 'vue'
import { isServerAway, untilBack } from '@/client/core/http/onceOnline'

const interval = 2000
const quickTicks = 30
/** A room that takes longer is asked for with every so many ticks. */
const slowTicks = 15

interface Subscriber {
  isActive: () => boolean
  tick: () => void
}

/** The lists that are shown somewhere; one timer serves them all. */
const subscribers = new Set<Subscriber>()
let timer: ReturnType<typeof setInterval> | undefined

function keepTimer(): void {
  if (![...subscribers].some(({ isActive }) => isActive())) {
    clearInterval(timer)
    timer = undefined
    return
  }
  timer ??= setInterval(() => {
    for (const { tick } of subscribers) tick()
    keepTimer()
  }, interval)
}

/**
 * An accepted order gets its voice room a little later. A list that holds such an order is loaded
 * again every 2 s, and after 30 times every half minute, until the order has its room.
 */
export function useOrderRoomCreatingPoll({
  refresh,
  hasPending,
  enabled,
}: {
  /** Loads the list without loading signs, and answers whether it came. */
  refresh: () => Promise<boolean>
  /** Some order waits for its room. */
  hasPending: Readonly<Ref<boolean>>
  /** The list is shown. */
  enabled: Readonly<Ref<boolean>>
}): void {
  let ticks = 0
  let inFlight = false

  const isActive = () => enabled.value && hasPending.value

  async function tick(): Promise<void> {
    if (!isActive() || inFlight) return
    ticks += 1
    if (ticks > quickTicks && ticks % slowTicks) return
    inFlight = true
    const isRead = await refresh().catch(() => false)
    // Something else may get no answer for hours, and the buyer still wants to play.
    if (!isRead && isServerAway()) await untilBack()
    inFlight = false
  }

  const subscriber = { isActive, tick }

  function start(isNew: boolean): void {
    if (isNew) ticks = 0
    tick()
    keepTimer()
  }

  onMounted(() => {
    subscribers.add(subscriber)
    watch(
      [hasPending, enabled],
      ([waits, shown], [, wasShown]) => start(!waits || (shown && !wasShown)),
      { immediate: true },
    )
  })
  // A talent may take minutes to accept, and the buyer plays meanwhile.
  useEventListener('focus', () => start(true))

  onUnmounted(() => {
    subscribers.delete(subscriber)
    keepTimer()
  })
}
