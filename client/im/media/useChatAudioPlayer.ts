import { computed, onScopeDispose, watch } from 'vue'
import { useVoiceLinePlayback } from '@/client/core/identity/useVoiceLinePlayback'

/**
 * Plays a voice message, one at a time in the whole page. The key tells the button apart: one message
 * can be played where it stands and where it is quoted.
 */
export function useChatAudioPlayer(key: string, onError?: () => void) {
  const playback = useVoiceLinePlayback()
  watch(
    () => playback.failedKey === key,
    (failed) => {
      if (!failed) return
      playback.clearError()
      onError?.()
    },
  )
  onScopeDispose(() => playback.stopIf(key))

  return {
    playing: computed(() => playback.isPlaying(key)),
    toggleAudio: (url: string) => playback.toggle(url, key),
  }
}
