import { usePreferences } from '@/client/core/preferences/preferences'
import type { VoicePreferences } from '@/shared/settings/preferencesSchema'

/** Voice settings whose every change reaches the engine. */
export function useVoiceAudioPatch() {
  const { preferences, patch } = usePreferences()
  return {
    preferences,
    patchVoiceAudio: (voice: Partial<VoicePreferences>) => patch({ voice }),
    isDenoiseModeOn: ({ aiDenoise }: VoicePreferences) => aiDenoise,
  }
}
