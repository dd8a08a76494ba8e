import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { ScreenShareViewTarget } from '@/shared/ipc/TrtcIpc'
import { traceDiagnostic } from '@/shared/log/traceDiagnostic'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { runCleanupStep } from '../runCleanupStep'
import { isAvailable, isScreen, pickUserId, type SdkRecord, sizeOf } from '../sdk/callbackRecord'
import { normalizeTrtcStatistics } from '../statistics'
import type { ShareCameras } from './ShareCameras'
import type { ShareRenders } from './ShareRenders'
import type { ShareStatus } from './ShareStatus'
import type { SubRooms } from './SubRooms'

const logger = createMainLogger('TRTC')
const dropGraceMs = 3000

/** What sharing asks of the voice in the main room. */
export interface ShareVoice {
  /** Applies the stored voice preferences again, without switching devices. */
  reapply(): void
  playWatchedShare(): void
}

/** Watches another member's share in its sub room. */
export class ShareViewing {
  readonly #inTurn = createSerialQueue()
  /** What was asked for last; undefined once the sub rooms were ended. */
  #wanted: ScreenShareViewTarget | null | undefined
  /** Whom the record of shares shows since he is watched. */
  #shownUserId?: string
  #dropTimer?: NodeJS.Timeout
  readonly #volumes = new Map<string, number>()

  constructor(
    private readonly engine: MediaEngine,
    private readonly voice: ShareVoice,
    private readonly status: ShareStatus,
    private readonly rooms: SubRooms,
    private readonly renders: ShareRenders,
    private readonly cameras: ShareCameras,
  ) {
    rooms.viewer.onEvent = (name, record) => {
      const userId = pickUserId(record)
      const handle = this.#viewerCallbacks[name]
      if (handle) handle(record, userId)
      else traceDiagnostic('TRTC', 'TRTC 屏享观看子实例事件', { event: name, userId })
    }
  }

  /** Changes take turns and the last one wins; those that it overtook have nothing to complain of. */
  setScreenShareViewTarget(target: ScreenShareViewTarget | null): Promise<CommandResult> {
    this.#wanted = target
    return this.#inTurn(async () => {
      if (this.#wanted === undefined && target) return cancelled
      if (this.#wanted !== target) return { success: true }
      if (target) return this.#watch(target)
      await this.#stopWatching('stopViewing')
      return { success: true }
    })
  }

  setScreenShareAudioVolume(userId: string, volume: number): CommandResult {
    const rounded = Math.round(volume)
    this.#volumes.set(userId, rounded)
    const { viewer, subViewTargetUserId } = this.rooms
    const cloud = subViewTargetUserId === userId ? viewer.instance : this.engine.cloud
    runCleanupStep('setRemoteAudioVolume', () => cloud?.setRemoteAudioVolume?.(userId, rounded))
    return { success: true }
  }

  /** The next user's page shows everybody at full volume. */
  forgetVolumes(): void {
    this.#volumes.clear()
  }

  /** The sub rooms are ended, and with them what was wished. */
  forgetViewTarget(): void {
    this.#wanted = undefined
    this.#closeViews()
    this.#showNobody()
  }

  /** Puts whoever is watched into the record of shares; answers whether there is anybody. */
  showWatched(): boolean {
    const userId = this.rooms.subViewTargetUserId
    if (!userId) return false
    this.#shownUserId = userId
    this.status.showRemoteShare(userId)
    return true
  }

  async #watch(target: ScreenShareViewTarget): Promise<CommandResult> {
    const { subRoomId, trtcUserId } = target
    const { rooms } = this
    const isSameRoom = rooms.viewer.subRoomId === subRoomId
    if (isSameRoom && rooms.subViewTargetUserId === trtcUserId) return { success: true }

    this.#closeViews()
    const entry = await rooms.enterScreenShareSubRoom('viewer', subRoomId, target)
    if (this.#wanted !== target) return this.#wanted === undefined ? cancelled : { success: true }
    if (!entry.ok) {
      this.#showNobody()
      return { success: false, error: entry.error }
    }
    rooms.subViewTargetUserId = trtcUserId
    this.setScreenShareAudioVolume(trtcUserId, this.#volumes.get(trtcUserId) ?? 100)
    this.voice.playWatchedShare()
    if (!this.status.isLocal) this.showWatched()
    logger.info('TRTC 屏享子房间观看已进入', { subRoomId, userId: trtcUserId })
    return { success: true }
  }

  async #stopWatching(reason: string): Promise<void> {
    this.#closeViews()
    this.#showNobody()
    await this.rooms.viewer.leaveRoomKeepInstance(reason)
  }

  /** Unless the record has moved on to another share. */
  #showNobody(): void {
    const { status } = this
    if (this.#shownUserId && !status.isLocal && status.ownerUserId === this.#shownUserId) {
      status.showNobody()
    }
    this.#shownUserId = undefined
  }

  #closeViews(): void {
    this.#clearViewerDropGrace()
    this.renders.viewer.cleanup()
    this.rooms.subViewTargetUserId = null
  }

  /** A sharer who changes his source or reconnects is back within the grace. */
  #beginViewerDropGrace(reason: string): void {
    this.#dropTimer ??= setTimeout(() => {
      logger.info('TRTC 屏享观看宽限期结束，按异常结束收起', { reason })
      this.#stopWatching('viewerDropGrace')
    }, dropGraceMs)
  }

  #clearViewerDropGrace(): void {
    clearTimeout(this.#dropTimer)
    this.#dropTimer = undefined
  }

  readonly #viewerCallbacks: Record<string, (record: SdkRecord, userId: string) => void> = {
    onStatistics: (record) => this.renders.viewer.handleStatistics(normalizeTrtcStatistics(record)),
    onFirstVideoFrame: (record, userId) => {
      if (isScreen(record)) this.renders.viewer.handleFirstVideoFrame(userId, ...sizeOf(record))
    },
    onUserVideoAvailable: (record, userId) =>
      this.cameras.handleRemoteCameraAvailable(userId, isAvailable(record)),
    // The server ended it: before an exit of his own the user watches nobody any more.
    onExitRoom: () => {
      if (this.rooms.subViewTargetUserId) this.#stopWatching('removed')
    },
    onRemoteUserLeaveRoom: (_record, userId) => {
      if (this.#isWatched(userId)) this.#beginViewerDropGrace('publisher-left-sub-room')
    },
    onUserSubStreamAvailable: (record, userId) => {
      if (!this.#isWatched(userId)) return
      if (isAvailable(record)) this.#clearViewerDropGrace()
      else if (!this.status.isLocal) this.#beginViewerDropGrace('substream-unavailable')
    },
  }

  #isWatched(userId: string): boolean {
    return userId === this.rooms.subViewTargetUserId
  }
}

const cancelled: CommandResult = { success: false, error: '进入屏享子房间失败' }
