import { defineStore } from 'pinia'
import { ref } from 'vue'
import { getAppBridge, toPlain } from '@/client/core/bridge/appBridge'
import { usePreferences } from '@/client/core/preferences/preferences'
import { toFloatingMembers } from '@/client/voice/handoff/floatingMembers'
import { markFloatingHostOpen, withFloatingDefaults } from '@/client/voice/handoff/floatingWindow'
import { getActiveVoiceSession, type VoiceRoomSession } from '@/client/voice/session/state'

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
    if (session && floats && (await floatRoom(session))) return carryOut('minimizeToTray')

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

/** Answers whether the room goes on in the floating window. */
async function floatRoom(session: VoiceRoomSession): Promise<boolean> {
  const roomName = session.roomInfo.room_name?.trim()
  const payload = withFloatingDefaults({
    kind: 'voice',
    title: roomName || '语音房',
    subtitle: '语音房托管中',
    roomId: session.target.roomId,
    roomName,
    clubId: session.target.clubId || undefined,
    members: toFloatingMembers(session.floatingMembers),
  })
  const answer = await getAppBridge()
    ?.window.openFloating(toPlain(payload))
    .catch(() => undefined)
  if (!answer?.success) return false
  markFloatingHostOpen(session)
  return true
}
