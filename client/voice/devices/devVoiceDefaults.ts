import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'

/** Developers start with high voice quality; whoever switches it off later keeps it off. */
export async function applyDevVoiceDefaults(): Promise<void> {
  if (!useUserStore().isDevelopment) return
  const account = useAccountMemory()
  if (!account.memory.hqDefaultsApplied) {
    usePreferences().patch({ voice: { hqModeEnabled: true } })
  }
  account.patch({ hqDefaultsApplied: true, hqAudioCompatibilityApplied: true })
}
