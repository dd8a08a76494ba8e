import type { VoicePreferences } from '@/shared/settings/preferencesSchema'
import { getAppBridge } from '../bridge/appBridge'
import { showToast } from '../http/toast'
import { warn } from './log'

let keysFollowed = false
let releaseTimer: ReturnType<typeof setTimeout> | undefined

/** Has the desktop process listen for the chosen key, or stop listening in the free mode. */
export async function registerPushToTalk({
  inputMode,
  pushToTalkShortcut,
}: VoicePreferences): Promise<void> {
  if (inputMode !== 'pushToTalk') {
    await getAppBridge()?.shortcut.unregisterPtt()
    return
  }
  const answer = await getAppBridge()?.shortcut.registerPtt(pushToTalkShortcut)
  if (answer?.success === false) showToast(answer.error || '快捷键注册失败', 'error')
}

export function followPushToTalkKeys(voice: () => VoicePreferences): void {
  const shortcut = getAppBridge()?.shortcut
  if (keysFollowed || !shortcut) return
  keysFollowed = true
  const setHolding = (holding: boolean) =>
    getAppBridge()
      ?.trtc.setPttHolding({ holding, voiceSnapshot: voice() })
      .catch(warn('按键说话状态同步失败'))

  shortcut.onPttDown(() => {
    // Pressed again before the microphone closed: it stays open.
    clearTimeout(releaseTimer)
    setHolding(true)
  })
  shortcut.onPttUp(() => {
    clearTimeout(releaseTimer)
    releaseTimer = setTimeout(() => setHolding(false), voice().pushToTalkReleaseDelayMs)
  })
}

export function stopPushToTalk(): void {
  clearTimeout(releaseTimer)
  getAppBridge()?.shortcut.unregisterPtt().catch(warn('按键说话快捷键注销失败'))
}
