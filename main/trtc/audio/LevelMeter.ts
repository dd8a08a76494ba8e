import { type AudioLevel, trtcIpc } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'
import { broadcast } from '../../ipc/broadcast'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { isRecord, pickNumber, pickString, type SdkRecord } from '../sdk/callbackRecord'
import { clampPercent } from './audioProcessing'

const logger = createMainLogger('TRTC')

export const levelInterval = 300
const decayInterval = 200
const decay = 8

/** How loud everybody is, for the pages. The own level holds its peaks and sinks slowly. */
export class LevelMeter {
  #level: AudioLevel = { inputLevel: 0, outputLevel: 0 }
  #decayTimer?: NodeJS.Timeout

  constructor(private readonly engine: MediaEngine) {}

  /** 0 switches it off. */
  setAudioVolumeEvaluation(interval: number): void {
    this.#evaluate(interval)
    this.#stopDecay()
    if (interval > 0) this.#decayTimer = setInterval(() => this.#sink(), decayInterval)
  }

  handleVoiceVolume(record: SdkRecord): void {
    if (!this.engine.state.inRoom) return
    const entries = record.userVolumes ?? record.userVolumeArray
    const userVolumes = (Array.isArray(entries) ? entries : []).filter(isRecord).map((entry) => ({
      userId: pickString(entry, ['userId', 'user_id']),
      volume: clampPercent(pickNumber(entry, ['volume'], 0)),
    }))
    const totalVolume = pickNumber(record, ['totalVolume', 'total_volume'], 0)
    const own = userVolumes.filter(({ userId }) => !userId).map(({ volume }) => volume)
    const { inputLevel, outputLevel } = this.#level
    const level = own.length
      ? Math.max(...own)
      : pickNumber(record, ['volume', 'inputLevel'], totalVolume || inputLevel)
    broadcast(trtcIpc.userVolumes, { userVolumes, totalVolume })
    this.show({
      inputLevel: Math.max(inputLevel, clampPercent(level)),
      outputLevel: clampPercent(pickNumber(record, ['outputLevel'], outputLevel)),
    })
  }

  show(level: Partial<AudioLevel>): void {
    this.#level = { ...this.#level, ...level }
    broadcast(trtcIpc.audioLevel, this.#level)
  }

  reset(): void {
    this.#stopDecay()
    this.#level = { inputLevel: 0, outputLevel: 0 }
  }

  #stopDecay(): void {
    clearInterval(this.#decayTimer)
  }

  #sink(): void {
    const { inputLevel, outputLevel } = this.#level
    this.show({
      inputLevel: Math.max(0, inputLevel - decay),
      outputLevel: Math.max(0, outputLevel - decay),
    })
  }

  /** Versions of the SDK take different forms of the same wish. */
  #evaluate(interval: number): void {
    const { cloud } = this.engine
    if (!cloud?.enableAudioVolumeEvaluation) return
    const isOn = interval > 0
    const params = { interval, enableVadDetection: isOn, enableSpectrumCalculation: false }
    let failure: unknown
    for (const form of [[isOn, params], [params], [interval]]) {
      try {
        cloud.enableAudioVolumeEvaluation(...form)
        return
      } catch (error) {
        failure = error
      }
    }
    logger.warn('enableAudioVolumeEvaluation 失败', { error: errorText(failure) })
  }
}
