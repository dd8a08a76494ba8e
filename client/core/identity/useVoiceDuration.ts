import { onScopeDispose, ref, watch } from 'vue'

/** The length of a sound file in seconds, read from its head; 0 until it is known. */
export function useVoiceDuration(url: () => string) {
  const duration = ref(0)
  let probe: HTMLAudioElement | undefined

  function drop() {
    probe?.removeAttribute('src')
    probe = undefined
    duration.value = 0
  }

  watch(
    url,
    (address) => {
      drop()
      if (!address) return
      const element = new Audio()
      element.preload = 'metadata'
      element.onloadedmetadata = () => {
        if (element === probe && Number.isFinite(element.duration))
          duration.value = element.duration
      }
      element.src = address
      probe = element
    },
    { immediate: true },
  )
  onScopeDispose(drop)

  return duration
}
