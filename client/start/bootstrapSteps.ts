import { getAppBridge } from '../core/bridge/appBridge'
import type { RequestOptions } from '../core/http/request'
import { useAccountMemory } from '../core/preferences/accountMemory'
import { usePreferences, withPreferenceEchoSuppressed } from '../core/preferences/preferences'
import { startRealtimeSession } from '../core/session/realtimeSession'
import type { BootstrapStep } from '../core/session/runBootstrap'
import { useAppStore } from '../core/stores/app'
import { useOrderUnreadStore } from '../core/stores/orderUnread'
import { useUserStore } from '../core/stores/user'
import { applyStoredTheme } from '../core/theme/useTheme'
import { preloadGiftEffectAssets, useAppearanceStore } from '../pending'
import { applyDevVoiceDefaults } from '../voice/devVoiceDefaults'

/** Failures stay out of the user's sight, but each of them is in the log. */
const options: RequestOptions = { silent: true, skipApiFailureLog: false }

export function bootstrapSteps(): BootstrapStep[] {
  const user = useUserStore()
  const besides = {
    refreshAppearance: () => useAppearanceStore().refresh(options),
    loadPlatformData: () => useAppStore().refreshPlatformData(options),
    refreshBalance: () => user.refreshBalance(options),
    refreshLevelInfo: () => user.refreshLevelInfo(options),
    refreshHobbies: () => user.refreshHobbies(options),
    refreshTalentGames: () => user.refreshTalentGames(options),
    refreshStoreCards: () => user.refreshStoreCards(options),
    refreshOrderUnread: () => useOrderUnreadStore().refreshPendingAcceptCount(),
    startRealtimeSession: () => startRealtimeSession(),
    preloadGiftEffects: () => preloadGiftEffectAssets(options),
  }
  return [
    { id: 'refreshUserProfile', blocking: true, run: refreshUserProfile },
    ...Object.entries(besides).map(([id, run]) => ({ id, blocking: false, run })),
  ]
}

/** The profile decides whose settings the desktop process opens. */
async function refreshUserProfile(): Promise<void> {
  const user = useUserStore()
  const { uid, is_dev } = await user.refreshProfile(options)
  await user.syncOnlineMode(options)

  const machine = await withPreferenceEchoSuppressed(async () => {
    const bridge = getAppBridge()
    await bridge?.userContext.switch(String(uid), is_dev === true)
    const [settings] = await Promise.all([
      bridge?.machine.get(),
      usePreferences().hydrate(),
      useAccountMemory().hydrate(),
    ])
    return settings
  })
  applyStoredTheme(machine?.theme)
  await applyDevVoiceDefaults()
}
