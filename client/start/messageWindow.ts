import { getAppBridge } from '@/client/core/bridge/appBridge'
import { onceOnline } from '@/client/core/http/onceOnline'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'
import { logout, onLostSession } from './lostSession'

/** Reads the user's settings without taking engine and shortcut over from the main window. */
export function startMessageWindow(): void {
  onLostSession(async (reason) => {
    // The main window has more to end than messages. The system may have closed it.
    if (!(await getAppBridge()?.auth.tellSessionLost())) logout(reason)
  })
  void loadProfile()
  const preferences = usePreferences()
  preferences.ensureSubscription()
  preferences.refresh().catch(() => undefined)
  const memory = useAccountMemory()
  memory.ensureSubscription()
  void memory.hydrate()
}

async function loadProfile(): Promise<void> {
  await useUserStore()
    .refreshProfile({ silent: true })
    .catch((failure) => onceOnline(failure, loadProfile))
}
