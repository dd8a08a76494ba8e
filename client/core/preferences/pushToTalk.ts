import { getAppBridge } from '../bridge/appBridge'
import { showToast } from '../http/request'
import { warn } from './log'
import { preferences } from './preferencesCopy'

let keysFollowed = false
let releaseTimer: ReturnType<typeof setTimeout> | undefined

/** Has the desktop process listen for the chosen key, or stop listening in the free mode. */
export async function registerPushToTalk(): Promise<void> {
  const { inputMode, pushToTalkShortcut } = preferences.value.voice
  if (inputMode !== 'pushToTalk') {
    await getAppBridge()?.shortcut.unregisterPtt()
    return
  }
  const answer = await getAppBridge()?.shortcut.registerPtt(pushToTalkShortcut)
  if (answer?.success === false) showToast(answer.error || '快捷键注册失败', 'error')
}

export function followPushToTalkKeys(): void {
  const shortcut = getAppBridge()?.shortcut
  if (keysFollowed || !shortcut) return
  keysFollowed = true

  shortcut.onPttDown(() => {
    // Pressed again before the microphone closed: it stays open.
    clearTimeout(releaseTimer)
    setHolding(true)
  })
  shortcut.onPttUp(() => {
    clearTimeout(releaseTimer)
    const { pushToTalkReleaseDelayMs } = preferences.value.voice
    releaseTimer = setTimeout(() => setHolding(false), pushToTalkReleaseDelayMs)
  })
}

function setHolding(holding: boolean): void {
  getAppBridge()
    ?.trtc.setPttHolding({ holding, voiceSnapshot: preferences.value.voice })
    .catch(warn('按键说话状态同步失败'))
}

export function stopPushToTalk(): void {
  clearTimeout(releaseTimer)
  getAppBridge()?.shortcut.unregisterPtt().catch(warn('按键说话快捷键注销失败'))
}
