import { useImStore } from '@/client/core/im/store'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { usePreferences } from '@/client/core/preferences/preferences'

/** Reads the user's settings without taking engine and shortcut over from the main window. */
export function startMessageWindow(): void {
  useImStore().bindBridgeEvents()
  const preferences = usePreferences()
  preferences.ensureSubscription()
  preferences.refresh().catch(() => undefined)
  const memory = useAccountMemory()
  memory.ensureSubscription()
  void memory.hydrate()
}
