import { createSharedComposable, useNow } from '@vueuse/core'
import { computed } from 'vue'

/** One clock for all cards, which runs while any of them is shown. */
export const useCountdownClock = createSharedComposable(() => useNow({ interval: 1000 }))

/** What is left of a request; 0 is no end. */
export function countdownAt(expireAtMs: number, now: number) {
  const seconds = Math.max(0, Math.floor((expireAtMs - now) / 1000))
  const two = (number: number) => String(number).padStart(2, '0')
  return {
    isExpired: expireAtMs > 0 && seconds === 0,
    isUrgent: seconds > 0 && seconds <= 60,
    text: `${two(Math.floor(seconds / 60))}:${two(seconds % 60)} 后自动取消`,
  }
}

export function useCountdown(expireAtMs: () => number) {
  const now = useCountdownClock()
  return computed(() => countdownAt(expireAtMs(), now.value.getTime()))
}
