import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { AudioDevice, AudioDeviceList, DeviceChoice } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'
import { patchPreferencesAndBroadcast } from '../../store/patchPreferencesAndBroadcast'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { pickNumber, pickString, type SdkRecord } from '../sdk/callbackRecord'
import type { SdkInstance } from '../sdk/contract'
import { normalizeAudioDevices } from './deviceList'
import { storedVoice } from './storedVoice'

const logger = createMainLogger('TRTC')

type Kind = DeviceChoice['kind']

const kinds = {
  mic: {
    sdkType: 0,
    preference: 'inputDeviceId',
    missing: '未获取到麦克风设备',
    unsupported: 'TRTC 不支持麦克风切换',
    list: 'getMicDevicesList',
    choose: 'setCurrentMicDevice',
  },
  speaker: {
    sdkType: 1,
    preference: 'outputDeviceId',
    missing: '未获取到扬声器设备',
    unsupported: 'TRTC 不支持扬声器切换',
    list: 'getSpeakerDevicesList',
    choose: 'setCurrentSpeakerDevice',
  },
} as const

/** The SDK's word for "the system's default device is another one now". */
const defaultChanged = 3

/** Which microphone and speaker the engine uses. */
export class AudioDevices {
  /** What each kind was set to last, so that it isn't set over and over. */
  readonly #applied: Partial<Record<Kind, string>> = {}

  constructor(
    private readonly engine: MediaEngine,
    private readonly watchedShare: () => SdkInstance | null,
  ) {}

  getDevices(): AudioDeviceList {
    const cloud = this.engine.ensureSettingsCloud()
    const microphones = readDevices(cloud, 'mic')
    const speakers = readDevices(cloud, 'speaker')
    logger.debug('TRTC 音频设备列表', { microphones, speakers })
    return { microphones, speakers }
  }

  /** Without a configured one the first device of the list is taken. */
  async applyDevice(kind: Kind, configured: string): Promise<CommandResult> {
    const { preference, missing } = kinds[kind]
    const cloud = this.engine.ensureSettingsCloud()
    const wanted = configured.trim()
    try {
      const devices = readDevices(cloud, kind)
      const [first] = devices
      if (!first) return wanted ? { success: false, error: missing } : { success: true }
      if (wanted && !devices.some(({ deviceId }) => deviceId === wanted)) {
        patchPreferencesAndBroadcast({ voice: { [preference]: '' } })
        return { success: false, error: '设备不存在，已恢复为系统默认' }
      }

      const deviceId = wanted || first.deviceId
      if (this.#applied[kind] === deviceId) {
        logger.debug('TRTC 音频设备未变化，跳过', { kind, deviceId })
        return { success: true }
      }
      await switchDevice(cloud, kind, deviceId)
      // Another instance has taken the place of this one meanwhile, which is destroyed.
      if (cloud !== this.engine.cloud) return { success: true }
      logger.info('TRTC 音频设备已切换', { kind, deviceId, isDefault: !wanted })
      checkSwitch(cloud, kind, deviceId)
      this.#applied[kind] = deviceId
      if (kind === 'speaker') this.playShareThere()
      return { success: true }
    } catch (error) {
      return { success: false, error: errorText(error) }
    }
  }

  /** The user's own choice stays; else the engine goes where the system goes. */
  handleDeviceChange(record: SdkRecord): void {
    const isDefaultSpeaker =
      pickNumber(record, ['type', 'deviceType'], -1) === kinds.speaker.sdkType &&
      pickNumber(record, ['state', 'deviceState'], -1) === defaultChanged
    if (!isDefaultSpeaker) return
    if (storedVoice().outputDeviceId.trim()) {
      logger.debug('系统默认输出设备已变化，保留用户指定的扬声器')
      return
    }
    const reported = pickString(record, ['deviceId', 'deviceName'])
    this.#applied.speaker = undefined
    this.engine.enqueue(() => this.#followSystem(reported))
  }

  /** For an instance that knows nothing of them yet; one that has followed the system stays there. */
  async restoreDevices(): Promise<void> {
    const { inputDeviceId, outputDeviceId } = storedVoice()
    const restore = async (kind: Kind, configured: string): Promise<CommandResult> => {
      const isKnown = this.#applied[kind] !== undefined || !this.engine.cloud
      return isKnown ? { success: true } : this.applyDevice(kind, configured)
    }
    const microphone = await restore('mic', inputDeviceId)
    const speaker = await restore('speaker', outputDeviceId)
    if (microphone.success && speaker.success) return
    logger.warn('TRTC 原生实例重建后恢复音频设备失败', {
      microphone: microphone.error,
      speaker: speaker.error,
    })
  }

  /** A watched share has an instance of its own, which is heard where the room is. */
  playShareThere(): void {
    const share = this.watchedShare()
    const { speaker } = this.#applied
    if (!share || !speaker) return
    switchDevice(share, 'speaker', speaker).catch((error) =>
      logger.warn('屏享观看扬声器切换失败', { error: errorText(error) }),
    )
  }

  forgetApplied(): void {
    this.#applied.mic = undefined
    this.#applied.speaker = undefined
  }

  async #followSystem(reported: string): Promise<void> {
    if (!this.engine.cloud) return
    try {
      const device = readDevices(this.engine.cloud, 'speaker').find(({ deviceId, deviceName }) =>
        [deviceId, deviceName].includes(reported),
      )
      const { success, error } = await this.applyDevice('speaker', device?.deviceId ?? '')
      if (!success) throw new Error(error)
      logger.info('已跟随系统默认输出设备变化', { reported, deviceId: device?.deviceId })
    } catch (error) {
      logger.warn('跟随系统默认输出设备失败', { error: errorText(error) })
    }
  }
}

function readDevices(cloud: SdkInstance, kind: Kind): AudioDevice[] {
  const { sdkType, list } = kinds[kind]
  const ways = {
    getDevicesList: () => cloud.getDevicesList?.(sdkType),
    DeviceManager: () => cloud.getDeviceManager?.()?.getDevicesList?.(sdkType),
  }
  for (const [way, ask] of Object.entries(ways)) {
    try {
      const answer = ask()
      if (answer) return normalizeAudioDevices(answer)
    } catch (error) {
      logger.warn(`TRTC ${way} 获取设备列表失败，回退旧接口`, { error: errorText(error) })
    }
  }
  return normalizeAudioDevices(cloud[list]?.())
}

async function switchDevice(cloud: SdkInstance, kind: Kind, deviceId: string): Promise<void> {
  const { sdkType, choose, unsupported } = kinds[kind]
  const manager = cloud.getDeviceManager?.()
  if (cloud.setCurrentDevice) await cloud.setCurrentDevice(sdkType, deviceId)
  else if (manager?.setCurrentDevice) await manager.setCurrentDevice(sdkType, deviceId)
  else if (cloud[choose]) await cloud[choose](deviceId)
  else throw new Error(unsupported)
}

/** Some drivers take a device and stay with the old one; the log says so. */
function checkSwitch(cloud: SdkInstance, kind: Kind, deviceId: string): void {
  const { sdkType } = kinds[kind]
  try {
    const answer =
      cloud.getCurrentDevice?.(sdkType) ?? cloud.getDeviceManager?.()?.getCurrentDevice?.(sdkType)
    const [actual] = normalizeAudioDevices([answer])
    if (actual?.deviceId === deviceId) logger.debug('TRTC 音频设备切换已确认', { kind, deviceId })
    else if (actual) logger.warn('TRTC 音频设备切换未生效', { requested: deviceId, ...actual })
  } catch (error) {
    logger.debug('读回当前音频设备失败', { error: errorText(error) })
  }
}
