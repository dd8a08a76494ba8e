import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'

/** Developers start with high voice quality; whoever switches it off later keeps it off. */
export async function applyDevVoiceDefaults(): Promise<void> {
  if (!useUserStore().isDevelopment) return
  const { memory, patch } = useAccountMemory()
  if (!memory.value.hqDefaultsApplied) {
    usePreferences().patch({ voice: { hqModeEnabled: true } })
  }
  patch({ hqDefaultsApplied: true, hqAudioCompatibilityApplied: true })
}
