import { defineStore } from 'pinia'
import { ref } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { usePreferences } from '@/client/core/preferences/preferences'
import { floatAway } from '@/client/voice/handoff/floatAway'
import { getActiveVoiceSession, isAuditionRoomSession } from '@/client/voice/session/state'

export type CloseChoice = 'minimizeToTray' | 'quit'

/** What the title bar's close button does, and the question that it may ask. */
export const useMainWindowClose = defineStore('mainWindowClose', () => {
  const asking = ref(false)
  const choice = ref<CloseChoice>('minimizeToTray')
  const remember = ref(false)

  async function closeMainWindow(): Promise<void> {
    const store = usePreferences()
    const session = getActiveVoiceSession()
    const floats = store.preferences.interaction.exitRoomBehavior === 'floatWindow'
    // An audition room ends with its screen.
    const canFloat = session && !isAuditionRoomSession(session)
    if (floats && canFloat && (await floatAway(session))) return

    if (!store.hydrated) await store.hydrate()
    const { closeBehavior } = store.preferences.window
    if (closeBehavior !== 'ask') return carryOut(closeBehavior)
    choice.value = 'minimizeToTray'
    remember.value = false
    asking.value = true
  }

  async function confirmClose(): Promise<void> {
    if (remember.value) {
      const { patch, persistVoiceNow } = usePreferences()
      patch({ window: { closeBehavior: choice.value } })
      // Quitting would overtake the delayed write.
      await persistVoiceNow()
    }
    asking.value = false
    await carryOut(choice.value)
  }

  return { asking, choice, remember, closeMainWindow, confirmClose }
})

async function carryOut(action: CloseChoice): Promise<void> {
  const bridge = getAppBridge()?.window
  await (action === 'quit' ? bridge?.close() : bridge?.minimizeToTray())
}
