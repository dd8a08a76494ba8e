import { defineStore } from 'pinia'
import { ref } from 'vue'

/** One player for all voice lines of a page, so that a new line silences the one before. */
export const useVoiceLinePlayback = defineStore('voiceLinePlayback', () => {
  const currentUrl = ref('')
  const playing = ref(false)
  const playErrorUrl = ref('')
  let audio: HTMLAudioElement | undefined
  /** Answers of an element that has been replaced since must change nothing. */
  let generation = 0

  function stop() {
    generation += 1
    audio?.pause()
    audio = undefined
    currentUrl.value = ''
    playing.value = false
  }

  async function start(element: HTMLAudioElement, url: string) {
    const started = generation
    const whileCurrent = (act: () => void) => () => {
      if (started === generation) act()
    }
    const fail = whileCurrent(() => {
      stop()
      playErrorUrl.value = url
    })
    element.onerror = fail
    element.onended = whileCurrent(() => {
      playing.value = false
      currentUrl.value = ''
    })
    await element.play().then(
      whileCurrent(() => {
        playing.value = true
      }),
      fail,
    )
  }

  async function toggle(url: string) {
    if (!url) return
    if (url !== currentUrl.value) {
      stop()
      audio = new Audio(url)
      currentUrl.value = url
      playErrorUrl.value = ''
      await start(audio, url)
    } else if (playing.value) {
      audio?.pause()
      playing.value = false
    } else if (audio) {
      await start(audio, url)
    }
  }

  const isPlaying = (url: string) => playing.value && currentUrl.value === url

  function stopIf(url: string) {
    if (currentUrl.value === url) stop()
  }

  function clearError() {
    playErrorUrl.value = ''
  }

  return { playErrorUrl, toggle, isPlaying, stopIf, clearError }
})
