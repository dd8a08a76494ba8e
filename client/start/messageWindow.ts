import { getAppBridge } from '@/client/core/bridge/appBridge'
import { setUnauthorizedHandler } from '@/client/core/http/request'
import { useImStore } from '@/client/core/im/store'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'

/** Reads the user's settings without taking engine and shortcut over from the main window. */
export function startMessageWindow(): void {
  // Only the main window signs out. Told so, it reads the balance again, and finds it out too.
  setUnauthorizedHandler(() => getAppBridge()?.ownRecord.tellChanged('balance'))
  useImStore().bindBridgeEvents()
  useUserStore()
    .refreshProfile({ silent: true })
    .catch(() => undefined)
  const preferences = usePreferences()
  preferences.ensureSubscription()
  preferences.refresh().catch(() => undefined)
  const memory = useAccountMemory()
  memory.ensureSubscription()
  void memory.hydrate()
}
