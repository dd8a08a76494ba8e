import { ref } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { usePreferences } from '@/client/core/preferences/preferences'
import { resolveSoundUrl, speakerTestSoundId } from '@/client/core/sound/soundFiles'
import { playMeasuredSound } from './measuredSound'

/** The part of `useVoiceDevices` that tests speaker and microphone; levels are 0 to 100. */
export function useDeviceTests() {
  const inputLevel = ref(0)
  const outputLevel = ref(0)
  const speakerTesting = ref(false)
  const micTesting = ref(false)
  let stopSound: (() => void) | undefined
  let endLevels: (() => void) | undefined

  function followEngineLevels(): void {
    endLevels ??= getAppBridge()?.trtc.onAudioLevel((engine) => {
      inputLevel.value = engine.inputLevel
      // The test sound isn't played by the engine, which would report silence.
      if (!speakerTesting.value) outputLevel.value = engine.outputLevel
    })
  }

  function startSpeakerTest(): void {
    stopSpeakerTest()
    followEngineLevels()
    const url = resolveSoundUrl(speakerTestSoundId)
    if (!url) {
      showToast('未找到测试音效', 'error')
      return
    }
    const { outputDeviceId, outputVolume } = usePreferences().preferences.voice
    speakerTesting.value = true
    stopSound = playMeasuredSound(url, {
      volume: outputVolume / 100,
      deviceId: outputDeviceId,
      onLevel: (level) => {
        outputLevel.value = level
      },
      onEnd: () => {
        speakerTesting.value = false
        outputLevel.value = 0
      },
    })
  }

  function stopSpeakerTest(): void {
    stopSound?.()
  }

  const micTestOptions = () => ({
    skipRoleSwitch: true,
    voiceSnapshot: usePreferences().preferences.voice,
  })

  async function startMicTest(): Promise<void> {
    if (micTesting.value) return
    followEngineLevels()
    micTesting.value = true
    const refuse = (reason: string) => {
      micTesting.value = false
      inputLevel.value = 0
      showToast(reason, 'error')
    }
    try {
      const answer = await getAppBridge()?.trtc.startMicTest(micTestOptions())
      if (answer?.success === false) refuse(answer.error || '麦克风测试启动失败')
    } catch (failure) {
      refuse(getRequestErrorMessage(failure, '麦克风测试启动失败'))
    }
  }

  async function stopMicTest(): Promise<void> {
    if (!micTesting.value) return
    micTesting.value = false
    try {
      await getAppBridge()?.trtc.stopMicTest(micTestOptions())
    } finally {
      inputLevel.value = 0
    }
  }

  function cleanupTests(): void {
    if (micTesting.value) void stopMicTest().catch(() => undefined)
    stopSpeakerTest()
    inputLevel.value = 0
    outputLevel.value = 0
    endLevels?.()
    endLevels = undefined
  }

  return {
    inputLevel,
    outputLevel,
    speakerTesting,
    micTesting,
    startSpeakerTest,
    stopSpeakerTest,
    startMicTest,
    stopMicTest,
    cleanupTests,
  }
}
