import { defineStore } from 'pinia'
import { ref } from 'vue'

/**
 * One player for all that people have spoken on a page, so that a new line silences the one before.
 * The key tells lines apart that may have one address.
 */
export const useVoiceLinePlayback = defineStore('voiceLinePlayback', () => {
  const currentKey = ref('')
  const playing = ref(false)
  const failedKey = ref('')
  let audio: HTMLAudioElement | undefined
  /** Answers of an element that has been replaced since must change nothing. */
  let generation = 0

  function stop() {
    generation += 1
    audio?.pause()
    audio = undefined
    currentKey.value = ''
    playing.value = false
  }

  async function start(element: HTMLAudioElement, key: string) {
    const started = generation
    const whileCurrent = (act: () => void) => () => {
      if (started === generation) act()
    }
    const fail = whileCurrent(() => {
      stop()
      failedKey.value = key
    })
    element.onerror = fail
    element.onended = whileCurrent(() => {
      playing.value = false
      currentKey.value = ''
    })
    await element.play().then(
      whileCurrent(() => {
        playing.value = true
      }),
      fail,
    )
  }

  async function toggle(url: string, key = url) {
    if (!url) return
    if (key !== currentKey.value) {
      stop()
      audio = new Audio(url)
      currentKey.value = key
      failedKey.value = ''
      await start(audio, key)
    } else if (playing.value) {
      audio?.pause()
      playing.value = false
    } else if (audio) {
      await start(audio, key)
    }
  }

  const isPlaying = (key: string) => playing.value && currentKey.value === key

  function stopIf(key: string) {
    if (currentKey.value === key) stop()
  }

  function clearError() {
    failedKey.value = ''
  }

  return { failedKey, toggle, isPlaying, stopIf, clearError }
})
