import type { CommandResult } from '@/shared/ipc/AppIpc'
import {
  type AudioDeviceList,
  type AudioOptions,
  type DeviceChoice,
  type MicTestOptions,
  type PttHolding,
  type TrtcVolumes,
  trtcIpc,
  type VoiceApplyOptions,
} from '@/shared/ipc/TrtcIpc'
import type { VoicePreferences } from '@/shared/settings/preferencesSchema'
import { errorText } from '@/shared/utils/errorText'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { broadcast } from '../ipc/broadcast'
import { patchPreferencesAndBroadcast } from '../store/patchPreferencesAndBroadcast'
import { userDataStore } from '../store/UserDataStore'
import { audioQualityCodes, clampPercent, resolveAudioPipeline } from './audioProcessing'
import type { MediaEngine } from './mediaEngine'

const kinds = {
  mic: { sdkType: 0, preference: 'inputDeviceId', missing: '未获取到麦克风设备' },
  speaker: { sdkType: 1, preference: 'outputDeviceId', missing: '未获取到扬声器设备' },
} as const
const levelInterval = 300

const storedVoice = () => userDataStore.getPreferences().voice

/** Devices, volumes and the decision whether the user's voice is on air. */
export class VoiceAudio {
  #pttHolding = false
  #publishingAllowed = false
  #parentRoomMuted = false

  constructor(private readonly engine: MediaEngine) {}

  getDevices(): AudioDeviceList {
    const cloud = this.engine.cloud()
    return {
      microphones: cloud.getDevicesList(kinds.mic.sdkType),
      speakers: cloud.getDevicesList(kinds.speaker.sdkType),
    }
  }

  /** The page stores the choice. */
  setDevice({ kind, deviceId }: DeviceChoice): Promise<CommandResult> {
    return this.engine.enqueue(() => {
      const answer = this.#applyDevice(kind, deviceId)
      if (answer.success && kind === 'mic') this.applyVoicePreferences({ skipDevices: true })
      return answer
    })
  }

  setVolumes({ inputVolume, outputVolume }: TrtcVolumes): void {
    const cloud = this.engine.cloud()
    if (inputVolume !== undefined) cloud.setAudioCaptureVolume(clampPercent(inputVolume))
    if (outputVolume !== undefined) cloud.setAudioPlayoutVolume(clampPercent(outputVolume))
  }

  setAudioOptions(options: AudioOptions): void {
    this.applyVoicePreferences({ voiceSnapshot: { ...storedVoice(), ...withoutAbsent(options) } })
  }

  setPttHolding({ holding, voiceSnapshot }: PttHolding): void {
    if (holding === this.#pttHolding) return
    this.#pttHolding = holding
    this.applyVoicePreferences({ skipDevices: true, voiceSnapshot })
  }

  setParentRoomMuted(muted: boolean): void {
    if (muted === this.#parentRoomMuted) return
    this.#parentRoomMuted = muted
    this.applyVoicePreferences({ skipDevices: true })
  }

  applyVoicePreferences(options: VoiceApplyOptions = {}): CommandResult {
    try {
      const voice = options.voiceSnapshot ?? storedVoice()
      this.#pttHolding = options.pttHolding ?? this.#pttHolding
      this.#publishingAllowed = options.publishingAllowed ?? this.#publishingAllowed
      if (!options.skipDevices) {
        this.#applyDevice('mic', voice.inputDeviceId)
        this.#applyDevice('speaker', voice.outputDeviceId)
      }
      this.#applyVoice(voice)
      return { success: true }
    } catch (error) {
      return { success: false, error: errorText(error, '应用音频设置失败') }
    }
  }

  startMicTest({ voiceSnapshot }: MicTestOptions = {}): CommandResult {
    try {
      const voice = voiceSnapshot ?? storedVoice()
      this.#applyDevice('mic', voice.inputDeviceId)
      const cloud = this.engine.cloud()
      cloud.setAudioCaptureVolume(voice.inputVolume)
      cloud.stopMicDeviceTest()
      cloud.startMicDeviceTest(levelInterval, false)
      return { success: true }
    } catch (error) {
      return { success: false, error: errorText(error, '启动麦克风测试失败') }
    }
  }

  stopMicTest({ voiceSnapshot }: MicTestOptions = {}): void {
    this.engine.cloud().stopMicDeviceTest()
    this.onTestMicVolume(0)
    this.applyVoicePreferences({ skipDevices: true, voiceSnapshot })
  }

  onTestMicVolume(volume: number): void {
    broadcast(trtcIpc.audioLevel, { inputLevel: clampPercent(volume), outputLevel: 0 })
  }

  /** Whoever enters or leaves a room is silent until a page says otherwise. */
  forbidPublishing(): void {
    this.#publishingAllowed = false
  }

  #applyVoice(voice: VoicePreferences): void {
    const cloud = this.engine.cloud()
    const isOnAir = this.#isOnAir(voice)
    cloud.setAudioCaptureVolume(isOnAir ? voice.inputVolume : 0)
    const isHearing = voice.speakerEnabled && !this.#parentRoomMuted
    cloud.setAudioPlayoutVolume(isHearing ? voice.outputVolume : 0)
    if (isOnAir) {
      const { quality } = resolveAudioPipeline(this.engine.isDevRoom(), voice)
      cloud.startLocalAudio(audioQualityCodes[quality])
    } else cloud.stopLocalAudio()
  }

  #isOnAir({ micEnabled, inputMode }: VoicePreferences): boolean {
    const isTalking = inputMode === 'free' || this.#pttHolding
    return this.engine.isInRoom() && this.#publishingAllowed && micEnabled && isTalking
  }

  /** Without a choice the first device of the list is taken. */
  #applyDevice(kind: DeviceChoice['kind'], chosen: string): CommandResult {
    const { sdkType, preference, missing } = kinds[kind]
    const cloud = this.engine.cloud()
    const wanted = chosen.trim()
    const devices = cloud.getDevicesList(sdkType)
    if (devices.length === 0) return wanted ? { success: false, error: missing } : { success: true }

    const device = wanted ? devices.find(({ deviceId }) => deviceId === wanted) : devices[0]
    if (!device) {
      patchPreferencesAndBroadcast({ voice: { [preference]: '' } })
      return { success: false, error: '设备不存在，已恢复为系统默认' }
    }
    try {
      cloud.setCurrentDevice(sdkType, device.deviceId)
      return { success: true }
    } catch (error) {
      return { success: false, error: errorText(error) }
    }
  }
}
