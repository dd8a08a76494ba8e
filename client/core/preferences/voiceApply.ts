import type { VoicePreferences } from '@/shared/settings/preferencesSchema'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { getAppBridge } from '../bridge/appBridge'
import { warn } from './log'

const inTurn = createSerialQueue()
let latestRequest = 0
let appliedKey: string | undefined

/**
 * Brings the realtime engine to these settings. Requests run one after the other; those that a
 * newer one has overtaken are left out. Resolves when this request's turn is over.
 */
export function applyVoice(voice: VoicePreferences, skipDevices: boolean): Promise<void> {
  const request = ++latestRequest
  const key = `${skipDevices ? 1 : 0}:${JSON.stringify(voice)}`

  return inTurn(async () => {
    if (request !== latestRequest || key === appliedKey) return
    try {
      const answer = await getAppBridge()?.trtc.applyVoicePreferences({
        skipDevices,
        skipRoleSwitch: true,
        voiceSnapshot: voice,
      })
      // The engine tells its failures in the answer.
      if (answer?.success === false) throw new Error(answer.error)
      appliedKey = key
    } catch (failure) {
      warn('应用语音偏好失败')(failure)
    }
  })
}

/** The next request is sent even when it repeats the last one. */
export function forgetAppliedVoice(): void {
  appliedKey = undefined
}
