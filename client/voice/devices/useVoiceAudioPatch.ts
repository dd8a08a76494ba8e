import { storeToRefs } from 'pinia'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { VoicePreferences } from '@/shared/settings/preferencesSchema'

/** Voice settings whose every change reaches the engine. */
export function useVoiceAudioPatch() {
  return {
    preferences: storeToRefs(usePreferences()).preferences,
    patchVoiceAudio: (voice: Partial<VoicePreferences>) => usePreferences().patch({ voice }),
    isDenoiseModeOn: ({ aiDenoise }: VoicePreferences) => aiDenoise,
  }
}
