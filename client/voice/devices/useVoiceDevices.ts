import { defineStore, storeToRefs } from 'pinia'
import { ref, shallowRef } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { AudioDevice, DeviceChoice } from '@/shared/ipc/TrtcIpc'
import { isolated } from '@/shared/utils/isolated'
import { looksLikeSoundCard } from './soundCard'
import { useDeviceTests } from './useDeviceTests'

const choices = {
  mic: { field: 'inputDeviceId', failure: '切换输入设备失败' },
  speaker: { field: 'outputDeviceId', failure: '切换输出设备失败' },
} as const

/** Microphones and speakers of this machine. */
export const useVoiceDevices = defineStore('voiceDevices', () => {
  const { preferences } = storeToRefs(usePreferences())
  const { patch } = usePreferences()

  const microphones = shallowRef<AudioDevice[]>([])
  const speakers = shallowRef<AudioDevice[]>([])
  const devicesLoading = ref(false)
  /** Sound cards that the user has heard about. */
  const warnedDeviceIds = new Set<string>()

  async function syncDevices(): Promise<void> {
    const bridge = getAppBridge()
    devicesLoading.value = true
    try {
      if (bridge?.platform === 'darwin') {
        const { status } = await bridge.permission.getMicrophoneStatus()
        if (status !== 'granted') await bridge.permission.requestMicrophone()
      }
      const devices = await bridge?.trtc.getDevices()
      microphones.value = devices?.microphones ?? []
      speakers.value = devices?.speakers ?? []
      forgetMissingDevices()
      hintAtSoundCard(preferences.value.voice.inputDeviceId)
    } finally {
      devicesLoading.value = false
    }
  }

  function forgetMissingDevices(): void {
    const { inputDeviceId, outputDeviceId } = preferences.value.voice
    const isMissing = (id: string, devices: AudioDevice[]) =>
      id !== '' && !devices.some(({ deviceId }) => deviceId === id)
    const voice = {
      ...(isMissing(inputDeviceId, microphones.value) && { inputDeviceId: '' }),
      ...(isMissing(outputDeviceId, speakers.value) && { outputDeviceId: '' }),
    }
    if (Object.keys(voice).length > 0) patch({ voice })
  }

  /** The choice shows at once; one that the engine refuses gives way to the system's default. */
  async function setDevice(choice: DeviceChoice): Promise<void> {
    const { kind, deviceId } = choice
    const { field, failure } = choices[kind]
    const store = (id: string) => patch({ voice: { [field]: id } }, { skipVoiceApply: true })
    const refuse = (reason: string) => {
      // The user may have chosen another one meanwhile.
      if (preferences.value.voice[field] === deviceId) store('')
      showToast(reason, 'warning')
    }

    store(deviceId)
    try {
      const answer = await getAppBridge()?.trtc.setDevice(choice)
      if (answer?.success === false) refuse(answer.error || failure)
      else if (kind === 'mic') hintAtSoundCard(deviceId)
    } catch (error) {
      refuse(`${failure}：${getRequestErrorMessage(error)}`)
    }
  }

  function setVolume(volume: { inputVolume: number } | { outputVolume: number }): void {
    patch({ voice: volume }, { skipVoiceApply: true })
    getAppBridge()
      ?.trtc.setVolumes(volume)
      .catch(() => undefined)
  }

  /** AI denoise takes away what people buy a sound card for. */
  function hintAtSoundCard(id: string): void {
    const device = microphones.value.find(({ deviceId }) => deviceId === id)
    if (!device || !looksLikeSoundCard(device.deviceName) || warnedDeviceIds.has(id)) return
    if (!preferences.value.voice.aiDenoise) return
    warnedDeviceIds.add(id)
    const hint = `检测到可能是外接声卡（${isolated(device.deviceName)}），建议关闭 AI 降噪以保留原始音质`
    showToast(hint, 'info')
  }

  return {
    preferences,
    patch,
    microphones,
    speakers,
    devicesLoading,
    /** Whoever can't hear isn't heard either; the microphone comes back with the speaker. */
    micReturns: ref(false),
    syncDevices,
    setInputDevice: (deviceId: string) => setDevice({ kind: 'mic', deviceId }),
    setOutputDevice: (deviceId: string) => setDevice({ kind: 'speaker', deviceId }),
    setInputVolume: (inputVolume: number) => setVolume({ inputVolume }),
    setOutputVolume: (outputVolume: number) => setVolume({ outputVolume }),
    ...useDeviceTests(),
  }
})
