import type { CommandResult } from '@/shared/ipc/AppIpc'
import { type RemoteAudioSyncRequest, trtcIpc } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'
import { imUserIdAliases } from '@/shared/utils/imUserId'
import { broadcast } from '../../ipc/broadcast'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { runCleanupStep } from '../runCleanupStep'

const logger = createMainLogger('TRTC')
const loudest = 150
const usualVolume = 100

/**
 * Which other users are heard, and how loud. Pages name a user by uid or by messaging id, so
 * everything but the SDK's own list is kept under every form of an id.
 */
export class RemoteAudio {
  /** Users with a voice, under the ids that the SDK gives them. */
  readonly #known = new Set<string>()
  readonly #muted = new Set<string>()
  readonly #volumes = new Map<string, number>()
  #onMic = new Set<string>()
  /** Only who sits at a microphone is heard. */
  #hostModeGate = false
  #isPlaybackOn = true
  /** What the log said last, so that it says only changes. */
  #loggedGate = ''
  readonly #loggedMutes = new Map<string, boolean>()

  constructor(private readonly engine: MediaEngine) {}

  getRemoteAudioAvailable(): { userIds: string[] } {
    return { userIds: [...this.#known] }
  }

  syncRemoteAudio({ onMicUserIds, hostModeGate = false }: RemoteAudioSyncRequest): void {
    this.#onMic = new Set(onMicUserIds.flatMap(imUserIdAliases))
    this.#hostModeGate = hostModeGate
    this.#logGate(onMicUserIds.length)
    this.applyToKnownUsers()
  }

  muteRemoteAudio(userId: string, mute: boolean): CommandResult {
    const { cloud, state } = this.engine
    if (!cloud || !state.inRoom) return refuse('当前未进入 TRTC 房间')
    if (!cloud.muteRemoteAudio) return refuse('TRTC 不支持远端静音控制')
    if (!mute && !this.#isAllowed(userId)) return refuse('该用户当前不在可收听麦位')
    for (const alias of imUserIdAliases(userId)) {
      if (mute) this.#muted.add(alias)
      else this.#muted.delete(alias)
    }
    return attempt('muteRemoteAudio', () => cloud.muteRemoteAudio?.(userId, mute))
  }

  setRemoteAudioVolume(userId: string, volume: number): CommandResult {
    const { cloud, state } = this.engine
    if (!cloud || !state.inRoom) return refuse('当前未进入 TRTC 房间')
    if (!cloud.setRemoteAudioVolume) return refuse('TRTC 不支持远端音量控制')
    const held = Math.min(loudest, Math.max(0, volume))
    for (const alias of imUserIdAliases(userId)) this.#volumes.set(alias, held)
    return attempt('setRemoteAudioVolume', () => cloud.setRemoteAudioVolume?.(userId, held))
  }

  handleAvailable(userId: string, available: boolean): void {
    if (!userId) return
    if (available) {
      this.#known.add(userId)
      this.#apply(userId)
    } else this.#known.delete(userId)
    broadcast(trtcIpc.userAudioAvailable, { userId, available })
  }

  forgetUser(userId: string): void {
    this.#known.delete(userId)
  }

  setPlayback(isOn: boolean): void {
    if (isOn !== this.#isPlaybackOn) logger.info('远端播放门控已更新', { isOn })
    this.#isPlaybackOn = isOn
    this.applyToKnownUsers()
  }

  applyToKnownUsers(): void {
    for (const userId of this.#known) this.#apply(userId)
  }

  forgetKnownUsers(): void {
    this.#known.clear()
  }

  /** The next room has microphones of its own. */
  forgetGate(): void {
    this.#known.clear()
    this.#onMic = new Set()
    this.#hostModeGate = false
    this.#loggedGate = ''
    this.#loggedMutes.clear()
  }

  /** What the user chose for single members ends with the room too. */
  reset(): void {
    this.forgetGate()
    this.#muted.clear()
    // After a room that was lost, the same instance goes on with the volumes that it has.
    for (const userId of this.#volumes.keys()) this.#volumes.set(userId, usualVolume)
  }

  #isAllowed(userId: string): boolean {
    return !this.#hostModeGate || imUserIdAliases(userId).some((alias) => this.#onMic.has(alias))
  }

  #apply(userId: string): void {
    const { cloud } = this.engine
    if (!cloud?.muteRemoteAudio) return
    const aliases = imUserIdAliases(userId)
    const reason =
      (!this.#isPlaybackOn && 'speakerOff') ||
      (!this.#isAllowed(userId) && 'hostModeGate') ||
      (aliases.some((alias) => this.#muted.has(alias)) && 'localMute')
    this.#logMute(userId, reason)
    runCleanupStep('applyRemoteAudioGate', () => cloud.muteRemoteAudio?.(userId, Boolean(reason)))
    const volume = aliases.map((alias) => this.#volumes.get(alias)).find(Number.isFinite)
    if (volume === undefined) return
    runCleanupStep('reapplyRemoteVolume', () => cloud.setRemoteAudioVolume?.(userId, volume))
  }

  #logMute(userId: string, reason: string | false): void {
    if (this.#loggedMutes.get(userId) === Boolean(reason)) return
    this.#loggedMutes.set(userId, Boolean(reason))
    if (reason) logger.info('远端音频被静音', { userId, reason })
    else logger.info('远端音频已放行', { userId })
  }

  #logGate(onMicCount: number): void {
    const aliases = [...this.#onMic].sort()
    const signature = `${Number(this.#hostModeGate)}:${aliases}`
    if (signature === this.#loggedGate) return
    this.#loggedGate = signature
    logger.info('远端音频白名单已更新', {
      hostModeGate: this.#hostModeGate,
      onMicCount,
      aliasCount: aliases.length,
      aliases: aliases.slice(0, 20),
    })
  }
}

const refuse = (error: string): CommandResult => ({ success: false, error })

function attempt(operation: string, call: () => void): CommandResult {
  try {
    call()
    return { success: true }
  } catch (error) {
    logger.warn(`${operation} 调用失败`, { error: errorText(error) })
    return refuse(errorText(error))
  }
}
