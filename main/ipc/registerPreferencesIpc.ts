import { preferencesIpc } from '@/shared/ipc/UserDataIpc'
import { patchPreferencesAndBroadcast } from '../store/patchPreferencesAndBroadcast'
import { userDataStore } from '../store/UserDataStore'
import { serve } from './serve'

export function registerPreferencesIpc(): void {
  serve(preferencesIpc.get, () => userDataStore.getPreferences())
  serve(preferencesIpc.patch, patchPreferencesAndBroadcast)
}
