import type { ScreenShareSettings, ScreenShareStartRequest } from '@/shared/ipc/TrtcIpc'
import { delay } from '@/shared/utils/delay'
import { createMainLogger } from '../../utils/mainLogger'
import type { CaptureSources } from './CaptureSources'
import { canCapture, captureInSubRoom } from './capture'
import type { SubRooms } from './SubRooms'

const logger = createMainLogger('TRTC')
const relistDelayMs = 300
const captureStartTimeoutMs = 10_000
export const captureNotStarted = '屏享子房间采集启动超时'
export const sourceGone = '屏幕共享源已失效，请重新选择'

/** Brings the user's screen on air in a sub room. Whatever ends the start first is its answer. */
export class SubRoomStart {
  #failure?: Error
  #wake = () => {}
  readonly #ended = new Promise<void>((resolve) => {
    this.#wake = resolve
  })
  #markCaptured = () => {}
  readonly #captured = new Promise<void>((resolve) => {
    this.#markCaptured = resolve
  })

  constructor(
    private readonly rooms: SubRooms,
    private readonly sources: CaptureSources,
  ) {}

  /** Ends when the SDK captures; fails with what prevented it. */
  async run(
    subRoomId: string,
    request: ScreenShareStartRequest,
    settings: ScreenShareSettings,
  ): Promise<void> {
    const { rooms, sources } = this
    const entry = await this.#until(rooms.enterScreenShareSubRoom('publisher', subRoomId, request))
    if (!entry.ok) throw new Error(entry.error)
    const cloud = rooms.publisher.instance
    if (!canCapture(cloud) || !cloud.listCaptureSources) {
      throw new Error('屏享子实例不支持屏幕采集')
    }
    // A new instance may not have looked around yet.
    if (sources.list(cloud).size === 0) {
      await this.#until(delay(relistDelayMs))
      sources.list(cloud)
    }
    const source = sources.find(request.sourceId)
    if (!source) throw new Error(sourceGone)
    sources.sharedId = request.sourceId
    captureInSubRoom(cloud, source, settings)
    logger.info('TRTC 屏享子房间采集已提交', { subRoomId, sourceId: request.sourceId })
    const timer = setTimeout(() => this.end(captureNotStarted), captureStartTimeoutMs)
    await this.#until(this.#captured).finally(() => clearTimeout(timer))
  }

  end(error: string): void {
    this.#failure ??= new Error(error)
    this.#wake()
  }

  markCaptured(): void {
    this.#markCaptured()
  }

  /** Waits for a step, unless the start is ended meanwhile. */
  async #until<Result>(step: Promise<Result>): Promise<Result> {
    await Promise.race([step, this.#ended])
    if (this.#failure) throw this.#failure
    return step
  }
}
