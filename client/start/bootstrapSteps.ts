import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { RequestOptions } from '@/client/core/http/request'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { usePreferences, withPreferenceEchoSuppressed } from '@/client/core/preferences/preferences'
import { startRealtimeSession } from '@/client/core/session/realtimeSession'
import type { BootstrapStep } from '@/client/core/session/runBootstrap'
import { useAppStore } from '@/client/core/stores/app'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'
import { useUserStore } from '@/client/core/stores/user'
import { applyStoredTheme } from '@/client/core/theme/useTheme'
import { applyDevVoiceDefaults } from '@/client/voice/devices/devVoiceDefaults'
import { preloadGiftEffectAssets } from '@/client/voice/effects/giftPreload'
import { useAppearanceStore } from '@/client/wallet/appearance/store'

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
