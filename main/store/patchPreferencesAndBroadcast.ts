import { preferencesIpc } from '@/shared/ipc/UserDataIpc'
import type { Preferences, PreferencesPatch } from '@/shared/settings/preferencesSchema'
import { broadcast } from '../ipc/broadcast'
import { userDataStore } from './UserDataStore'

/** Every window hears of the change, the one that made it included. */
export function patchPreferencesAndBroadcast(patch: PreferencesPatch): Preferences {
  const preferences = userDataStore.patchPreferences(patch)
  broadcast(preferencesIpc.changed, preferences)
  return preferences
}
