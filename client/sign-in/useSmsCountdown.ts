import { useIntervalFn } from '@vueuse/core'
import { computed, ref } from 'vue'

/** How long the user must wait before asking for another SMS code. */
export function useSmsCountdown(seconds = 60) {
  const remaining = ref(0)
  const canSend = computed(() => remaining.value <= 0)
  const tick = useIntervalFn(
    () => {
      remaining.value -= 1
      if (remaining.value <= 0) reset()
    },
    1000,
    { immediate: false },
  )

  function start(): void {
    remaining.value = seconds
    tick.resume()
  }

  function reset(): void {
    tick.pause()
    remaining.value = 0
  }

  return { remaining, countdown: remaining, canSend, isRunning: () => !canSend.value, start, reset }
}
