import { errorText } from '@/shared/utils/errorText'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { createMainLogger } from '../../utils/mainLogger'
import { Acknowledgement } from '../rooms/Acknowledgement'
import { runCleanupStep } from '../runCleanupStep'
import { pickNumber, readCallback, type SdkRecord } from '../sdk/callbackRecord'
import type { SdkInstance, SdkRoom } from '../sdk/contract'

const logger = createMainLogger('TRTC屏享子实例')
const enterTimeoutMs = 5000
const exitTimeoutMs = 2000

/** Who shares is in another instance than who watches. */
export type SubRoomRole = 'publisher' | 'viewer'

export interface SubRoomEnterParams extends SdkRoom {
  scene: number
}

export interface SubRoomEntry {
  ok: boolean
  error?: string
}

/** What an instance may still do when its room ends. */
const media = {
  publisher: ['stopScreenCapture', 'stopLocalPreview', 'stopSystemAudioLoopback'],
  viewer: ['stopAllRemoteView'],
} as const

/** An SDK instance for a room beside the main one. Its entries and exits take turns. */
export class ScreenShareSubCloud {
  /** Hears every callback until the instance is given up: its last words would end the next share. */
  onEvent: (name: string, record: SdkRecord) => void = () => {}

  readonly #inTurn = createSerialQueue()
  readonly #entry = new Acknowledgement<boolean>()
  readonly #exit = new Acknowledgement<boolean>()
  #cloud: SdkInstance | null = null
  #roomId = ''
  /** Counts what ends entries that are on their way. */
  #endings = 0
  #isGivenUp = false

  constructor(
    readonly role: SubRoomRole,
    private readonly createCloud: () => SdkInstance,
  ) {}

  /** There is an instance, in a room or not. */
  get active(): boolean {
    return this.#cloud !== null
  }

  /** Empty outside a room. */
  get subRoomId(): string {
    return this.#roomId
  }

  get instance(): SdkInstance | null {
    return this.#cloud
  }

  enter(params: SubRoomEnterParams): Promise<SubRoomEntry> {
    const endings = this.#endings
    return this.#inTurn(async () => {
      const { strRoomId } = params
      const meta = { subRoomId: strRoomId, role: this.role }
      if (this.#cloud && this.#roomId === strRoomId) return { ok: true }
      await this.#exitRoom()
      if (endings === this.#endings && (await this.#enterRoom(params))) {
        logger.info('屏享子房间已进入', meta)
        return { ok: true }
      }
      const error = `屏享子房间进房失败或超时：${strRoomId}`
      logger.warn(error, meta)
      this.destroy()
      return { ok: false, error }
    })
  }

  stopMedia(): void {
    for (const step of media[this.role]) runCleanupStep(step, () => this.#cloud?.[step]?.())
  }

  /** The next entry is faster with an instance that is there already. */
  leaveRoomKeepInstance(reason: string): Promise<void> {
    return this.#inTurn(async () => {
      if (!this.#cloud) return
      if (this.role === 'viewer') this.stopMedia()
      await this.#exitRoom()
      logger.info('屏享子实例已退房（实例保活）', { reason, role: this.role })
    })
  }

  /** Ends entries that are on their way, leaves the room and gives the instance up. */
  flush(reason: string): Promise<void> {
    this.#endEntries()
    return this.#inTurn(async () => {
      if (!this.#cloud) return
      this.stopMedia()
      await this.#exitRoom()
      this.destroy()
      logger.info('屏享子实例已回收', { reason, role: this.role })
    })
  }

  /** Gives everything up at once. */
  dispose(): void {
    this.#endEntries()
    this.stopMedia()
    this.destroy()
  }

  destroy(): void {
    const cloud = this.#cloud
    this.#cloud = null
    this.#roomId = ''
    this.#entry.settle(false)
    this.#exit.settle(false)
    try {
      cloud?.destroy?.()
    } catch (error) {
      logger.warn('屏享子实例 destroy 异常', { error: errorText(error) })
    }
  }

  #endEntries(): void {
    this.#endings++
    this.#isGivenUp = true
    this.#entry.settle(false)
  }

  async #enterRoom({ scene, ...room }: SubRoomEnterParams): Promise<boolean> {
    this.#roomId = room.strRoomId
    const acknowledged = this.#entry.wait(enterTimeoutMs, () => false)
    try {
      this.#ensureCloud().enterRoom?.(room, scene)
    } catch (error) {
      logger.warn('屏享子房间进房调用失败', { error: errorText(error) })
      this.#entry.settle(false)
    }
    return acknowledged
  }

  async #exitRoom(): Promise<void> {
    const cloud = this.#cloud
    if (!cloud || !this.#roomId) return
    const acknowledged = this.#exit.wait(exitTimeoutMs, () => false)
    try {
      cloud.exitRoom?.()
    } catch {
      this.#exit.settle(false)
    }
    if (await acknowledged) {
      this.#roomId = ''
      return
    }
    logger.warn('屏享子房间退房回调超时，继续销毁')
    // A late answer would pass for the end of the next room.
    this.destroy()
  }

  #ensureCloud(): SdkInstance {
    if (this.#cloud) return this.#cloud
    const cloud = this.createCloud()
    this.#cloud = cloud
    this.#isGivenUp = false
    cloud.setTRTCCloudCallback?.((args) => {
      if (cloud === this.#cloud) this.#handleNativeArgs(args)
    })
    runCleanupStep('setVideoRenderFPS', () => cloud.setVideoRenderFPS?.(-1))
    return cloud
  }

  #handleNativeArgs(args: readonly unknown[]): void {
    const { name, record } = readCallback(args)
    if (name === 'onEnterRoom') {
      this.#entry.settle(pickNumber(record, ['result', 'code', 'errCode'], 0) > 0)
    }
    if (name === 'onExitRoom') {
      // During an entry it comes late, out of the room before.
      if (!this.#entry.isPending) this.#roomId = ''
      this.#exit.settle(true)
    }
    if (!this.#isGivenUp) this.onEvent(name, record)
  }
}
