import type { CommandResult } from '@/shared/ipc/AppIpc'
import type {
  AudioOptions,
  DeviceChoice,
  MicTestOptions,
  PttHolding,
  TrtcVolumes,
  VoiceApplyOptions,
} from '@/shared/ipc/TrtcIpc'
import type { VoicePreferences } from '@/shared/settings/preferencesSchema'
import { errorText } from '@/shared/utils/errorText'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { runCleanupStep } from '../runCleanupStep'
import { isAvailable, pickNumber, pickUserId, type SdkRecord } from '../sdk/callbackRecord'
import type { SdkInstance } from '../sdk/contract'
import { AudioDevices } from './AudioDevices'
import {
  type AudioPipelineChoice,
  audioQualityCodes,
  audioSceneOf,
  clampPercent,
  pipelineKeyOf,
  resolveAudioPipeline,
} from './audioProcessing'
import { LevelMeter, levelInterval } from './LevelMeter'
import { RemoteAudio } from './RemoteAudio'
import { storedVoice } from './storedVoice'

const logger = createMainLogger('TRTC')

/** What was sent to the instance last; sent again only when it changes. */
interface Applied {
  captureVolume?: number
  playoutVolume?: number
  scene?: number
}

/** Decides from the user's wishes and the room whether he is on air, and whether he hears others. */
export class VoiceAudio {
  readonly devices: AudioDevices
  readonly remote: RemoteAudio
  readonly #levels: LevelMeter
  publishingAllowed = false
  #pttHolding = false
  #isMicTestRunning = false
  /** Counts starts and stops: a stop may come while a start still switches the device. */
  #lastMicTest = 0
  /** A watched share is heard in place of the room. */
  #parentRoomAudioMuted = false
  /** Of the local audio that runs. */
  #pipelineKey: string | null = null
  #applied: Applied = {}
  #lastApplication = 0
  /** What the pages have asked for; they store it only later. */
  #wishes?: VoicePreferences

  constructor(
    private readonly engine: MediaEngine,
    private readonly sharesSystemAudio: () => boolean,
    /** The instance that plays a share which the user watches. */
    private readonly watchedShare: () => SdkInstance | null,
  ) {
    this.devices = new AudioDevices(engine, watchedShare)
    this.remote = new RemoteAudio(engine)
    this.#levels = new LevelMeter(engine)
  }

  /** The page stores the choice. */
  setDevice({ kind, deviceId }: DeviceChoice): Promise<CommandResult> {
    return this.engine.enqueue(async () => {
      const answer = await this.devices.applyDevice(kind, deviceId)
      if (answer.success && kind === 'mic') this.reapply()
      return answer
    })
  }

  setVolumes(volumes: TrtcVolumes): void {
    this.#wishes = this.#wishesWith(volumes)
    const { inputVolume, outputVolume } = volumes
    const cloud = this.engine.ensureSettingsCloud()
    if (inputVolume !== undefined) this.#setCaptureVolume(cloud, inputVolume)
    if (outputVolume !== undefined) this.#setPlayoutVolume(cloud, outputVolume)
  }

  setAudioOptions(options: AudioOptions): void {
    this.applyVoicePreferences({ skipDevices: true, voiceSnapshot: this.#wishesWith(options) })
  }

  setPttHolding({ holding, voiceSnapshot }: PttHolding): void {
    if (holding === this.#pttHolding) return
    this.#pttHolding = holding
    this.applyVoicePreferences({ skipDevices: true, voiceSnapshot })
  }

  setParentRoomAudioMuted(active: boolean): void {
    if (active === this.#parentRoomAudioMuted) return
    this.#parentRoomAudioMuted = active
    logger.info('TRTC 父房语音静音开关变更', { active })
    this.reapply()
  }

  async applyVoicePreferences(options: VoiceApplyOptions = {}): Promise<CommandResult> {
    const application = ++this.#lastApplication
    this.#pttHolding = options.pttHolding ?? this.#pttHolding
    this.publishingAllowed = options.publishingAllowed ?? this.publishingAllowed
    this.#wishes = options.voiceSnapshot ?? this.#wishes
    try {
      const voice = options.voiceSnapshot ?? storedVoice()
      if (!options.skipDevices) {
        await this.devices.applyDevice('mic', voice.inputDeviceId)
        await this.devices.applyDevice('speaker', voice.outputDeviceId)
      }
      // The devices took their time, and somebody may have switched the microphone off meanwhile.
      const isOvertaken = application !== this.#lastApplication
      // A room that is being left stays silent.
      if (!isOvertaken && this.engine.state.phase !== 'exiting') this.#apply(voice)
      return { success: true }
    } catch (error) {
      return { success: false, error: errorText(error, '应用音频设置失败') }
    }
  }

  /** Applies the user's wishes to a situation that has changed. */
  reapply(): void {
    this.applyVoicePreferences({ skipDevices: true, voiceSnapshot: this.#wishes })
  }

  async startMicTest({ voiceSnapshot }: MicTestOptions = {}): Promise<CommandResult> {
    const test = ++this.#lastMicTest
    try {
      const voice = voiceSnapshot ?? storedVoice()
      await this.devices.applyDevice('mic', voice.inputDeviceId)
      if (test !== this.#lastMicTest) return { success: true }
      const cloud = this.engine.ensureSettingsCloud()
      this.#setCaptureVolume(cloud, voice.inputVolume)
      this.endMicTest()
      const tester = cloud.startMicDeviceTest ? cloud : cloud.getDeviceManager?.()
      if (!tester?.startMicDeviceTest) throw new Error('当前 TRTC SDK 不支持麦克风设备测试')
      tester.startMicDeviceTest(levelInterval, false)
      this.#isMicTestRunning = true
      return { success: true }
    } catch (error) {
      return { success: false, error: errorText(error, '启动麦克风测试失败') }
    }
  }

  async stopMicTest({ voiceSnapshot }: MicTestOptions = {}): Promise<void> {
    this.#lastMicTest++
    this.#isMicTestRunning = false
    this.#stopTestInSdk()
    this.#levels.show({ inputLevel: 0, outputLevel: 0 })
    await this.applyVoicePreferences({ skipDevices: true, voiceSnapshot })
  }

  handleCallback(name: string, record: SdkRecord): void {
    const userId = pickUserId(record)
    if (name === 'onUserAudioAvailable') this.remote.handleAvailable(userId, isAvailable(record))
    if (name === 'onRemoteUserLeaveRoom') this.remote.forgetUser(userId)
    if (name === 'onDeviceChange') this.devices.handleDeviceChange(record)
    if (name === 'onUserVoiceVolume' || name === 'onUserAudioVolume') {
      this.#levels.handleVoiceVolume(record)
    }
    if (name === 'onTestMicVolume') {
      this.#levels.show({ inputLevel: clampPercent(pickNumber(record, ['volume'], 0)) })
    }
  }

  /** Whoever enters or leaves a room is silent until a page says otherwise. */
  forbidPublishing(): void {
    const { cloud } = this.engine
    if (this.publishingAllowed && cloud) runCleanupStep('fallSilent', () => this.#fallSilent(cloud))
    this.publishingAllowed = false
  }

  handleRoomEntered(): void {
    this.#forgetVolumes()
    this.#levels.setAudioVolumeEvaluation(levelInterval)
    // The first room's instance was made at sign-in, and knows nothing of the user's devices yet.
    void this.devices.restoreDevices()
  }

  /** The user's speaker counts for the share, too, that he watches from now on. */
  playWatchedShare(): void {
    this.#muteWatchedShare(!this.#wishesWith({}).speakerEnabled)
    this.devices.playShareThere()
  }

  /** Nothing of the room is heard any more, and nothing goes into it, while its exit runs. */
  quarantineRoomAudio(): void {
    const { cloud } = this.engine
    if (!cloud) return
    runCleanupStep('muteLocalAudioBeforeExit', () => cloud.muteLocalAudio?.(true))
    runCleanupStep('muteMicBeforeExit', () => cloud.setCurrentMicDeviceMute?.(true))
    runCleanupStep('muteRemoteAudioBeforeExit', () => cloud.muteAllRemoteAudio?.(true))
    runCleanupStep('muteSpeakerBeforeExit', () => cloud.setCurrentSpeakerDeviceMute?.(true))
    runCleanupStep('captureVolumeBeforeExit', () => this.#setCaptureVolume(cloud, 0))
    runCleanupStep('playoutVolumeBeforeExit', () => this.#setPlayoutVolume(cloud, 0))
    this.#endRoomAudio(cloud)
    this.remote.forgetKnownUsers()
  }

  handleRoomLeft(): void {
    if (this.engine.cloud) this.#endRoomAudio(this.engine.cloud)
    this.remote.forgetGate()
    this.#forgetVolumes()
  }

  forgetRoom(): void {
    this.forbidPublishing()
    this.remote.reset()
  }

  /** A new instance has been told nothing yet. */
  forgetAppliedValues(): void {
    this.devices.forgetApplied()
    this.#applied = {}
    this.#pipelineKey = null
  }

  restoreDevices(): Promise<void> {
    return this.devices.restoreDevices()
  }

  endMicTest(): void {
    this.#lastMicTest++
    if (!this.#isMicTestRunning) return
    this.#isMicTestRunning = false
    runCleanupStep('stopMicDeviceTest', () => this.#stopTestInSdk())
  }

  reset(): void {
    this.forgetAppliedValues()
    this.#levels.reset()
    this.remote.reset()
    this.remote.setPlayback(true)
    this.publishingAllowed = false
    this.#pttHolding = false
    this.#parentRoomAudioMuted = false
    this.#wishes = undefined
  }

  #wishesWith(change: AudioOptions | TrtcVolumes): VoicePreferences {
    return { ...(this.#wishes ?? storedVoice()), ...withoutAbsent(change) }
  }

  #apply(voice: VoicePreferences): void {
    const cloud = this.engine.ensureSettingsCloud()
    const { inRoom } = this.engine.state
    const mayTalk = inRoom && this.publishingAllowed
    const isTalking = voice.inputMode === 'free' || this.#pttHolding
    const isOnAir = mayTalk && voice.micEnabled && isTalking
    const sharesAudio = inRoom && this.sharesSystemAudio()
    const hasLoopback = sharesAudio || (mayTalk && voice.systemLoopback)

    this.#setCaptureVolume(cloud, isOnAir ? voice.inputVolume : 0)
    this.#applyPlayback(cloud, voice)
    const pipeline = resolveAudioPipeline(this.engine.isDev, voice)
    if (isOnAir || hasLoopback) this.#publish(cloud, pipeline, isOnAir)
    else this.#fallSilent(cloud)
    cloud.enableVoiceEarMonitor?.(voice.earMonitor)
    if (voice.earMonitor) cloud.setVoiceEarMonitorVolume?.(clampPercent(voice.earMonitorVolume))
    if (hasLoopback) {
      cloud.startSystemAudioLoopback?.()
      cloud.setSystemAudioLoopbackVolume?.(clampPercent(voice.loopbackVolume))
    } else cloud.stopSystemAudioLoopback?.()
    if (sharesAudio && !isOnAir) logger.info('TRTC 屏享系统音频独立于麦克风保持上行')
    const scene = audioSceneOf(pipeline, voice.aiDenoise)
    if (scene !== this.#applied.scene) this.#setScene(cloud, scene)
  }

  #applyPlayback(cloud: SdkInstance, voice: VoicePreferences): void {
    const isOn = voice.speakerEnabled && !this.#parentRoomAudioMuted
    cloud.muteAllRemoteAudio?.(!isOn)
    cloud.setCurrentSpeakerDeviceMute?.(!isOn)
    this.#setPlayoutVolume(cloud, isOn ? voice.outputVolume : 0)
    this.remote.setPlayback(isOn)
    this.#muteWatchedShare(!voice.speakerEnabled)
  }

  #muteWatchedShare(isMuted: boolean): void {
    runCleanupStep('muteWatchedShare', () => this.watchedShare()?.muteAllRemoteAudio?.(isMuted))
  }

  /** The system's sound can be on air while the microphone is not. */
  #publish(cloud: SdkInstance, pipeline: AudioPipelineChoice, isOnAir: boolean): void {
    const key = pipelineKeyOf(pipeline)
    if (this.#pipelineKey && this.#pipelineKey !== key) {
      this.#stopLocalAudio(cloud)
      logger.info('音频管道已重启', { key })
    }
    if (!this.#pipelineKey) this.#startLocalAudio(cloud, pipeline)
    cloud.setAudioQuality?.(audioQualityCodes[pipeline.quality])
    cloud.muteLocalAudio?.(false)
    cloud.setCurrentMicDeviceMute?.(!isOnAir)
  }

  #fallSilent(cloud: SdkInstance): void {
    cloud.muteLocalAudio?.(true)
    cloud.setCurrentMicDeviceMute?.(true)
    this.#stopLocalAudio(cloud)
  }

  #startLocalAudio(cloud: SdkInstance, pipeline: AudioPipelineChoice): void {
    const { quality, use192, applyQosClear } = pipeline
    if (use192) {
      const stereo = { sampleRate: 48_000, channel: 2, bitrate: 192, encodeMode: 1 }
      this.#setScene(cloud, audioSceneOf(pipeline, false), stereo)
    }
    if (applyQosClear) {
      try {
        cloud.setNetworkQosParam?.({ preference: 2, controlMode: 1 })
      } catch (error) {
        logger.warn('setNetworkQosParam 不可用，跳过 QoS 设置', { error: errorText(error) })
      }
    }
    this.#levels.setAudioVolumeEvaluation(levelInterval)
    cloud.startLocalAudio?.(audioQualityCodes[quality])
    this.#pipelineKey = pipelineKeyOf(pipeline)
  }

  #stopLocalAudio(cloud: SdkInstance): void {
    if (!this.#pipelineKey) return
    this.#pipelineKey = null
    cloud.stopLocalAudio?.()
    if (!this.engine.state.inRoom) this.#levels.setAudioVolumeEvaluation(0)
  }

  #endRoomAudio(cloud: SdkInstance): void {
    this.#levels.setAudioVolumeEvaluation(0)
    runCleanupStep('stopLocalAudio', () => this.#stopLocalAudio(cloud))
    runCleanupStep('stopSystemAudioLoopback', () => cloud.stopSystemAudioLoopback?.())
  }

  #setScene(cloud: SdkInstance, audioScene: number, more = {}): void {
    this.#applied.scene = audioScene
    const request = { api: 'setAudioQualityEx', params: { ...more, audioScene } }
    cloud.callExperimentalAPI?.(JSON.stringify(request))
  }

  #setCaptureVolume(cloud: SdkInstance, volume: number): void {
    const captureVolume = clampPercent(volume)
    if (captureVolume === this.#applied.captureVolume) return
    cloud.setAudioCaptureVolume?.(captureVolume)
    this.#applied.captureVolume = captureVolume
  }

  #setPlayoutVolume(cloud: SdkInstance, volume: number): void {
    const playoutVolume = clampPercent(volume)
    if (playoutVolume === this.#applied.playoutVolume) return
    cloud.setAudioPlayoutVolume?.(playoutVolume)
    this.#applied.playoutVolume = playoutVolume
  }

  #forgetVolumes(): void {
    this.#applied = { scene: this.#applied.scene }
  }

  #stopTestInSdk(): void {
    const { cloud } = this.engine
    const tester = cloud?.stopMicDeviceTest ? cloud : cloud?.getDeviceManager?.()
    tester?.stopMicDeviceTest?.()
  }
}
