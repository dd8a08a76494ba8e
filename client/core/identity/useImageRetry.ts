import { computed, type MaybeRefOrGetter, onScopeDispose, ref, toValue, watch } from 'vue'

const RETRY_DELAYS = [5_000, 30_000, 120_000]

/**
 * Hides a picture that failed to load and tries it again after each delay; after the last one it
 * stays hidden until the address changes.
 */
export function useImageRetry(
  source: MaybeRefOrGetter<string | undefined>,
  delays: readonly number[] = RETRY_DELAYS,
) {
  const failedAddress = ref('')
  let attempts = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const displaySource = computed(() => {
    const address = toValue(source)
    return address && address !== failedAddress.value ? address : undefined
  })

  function markFailed() {
    if (!displaySource.value) return
    failedAddress.value = displaySource.value
    clearTimeout(timer)
    const delay = delays[attempts]
    if (delay === undefined) return
    attempts += 1
    timer = setTimeout(() => {
      failedAddress.value = ''
    }, delay)
  }

  function markLoaded() {
    clearTimeout(timer)
    failedAddress.value = ''
    attempts = 0
  }

  watch(() => toValue(source), markLoaded, { flush: 'sync' })
  onScopeDispose(() => clearTimeout(timer))

  return { displaySource, markFailed, markLoaded }
}
