/*
 * Runs the user's own screen share from start to end, on the main room's instance or on a
 * publisher in a sub room. A start writes the state 'starting', begins the capture and waits for
 * the SDK to report it; that report moves the phase to 'sharing' and begins the check of the
 * quality. The state lives in ShareStatus, and `rooms.publishingInSubRoom` decides which instance
 * and which list of sources are meant. Ends of all kinds stop the pending work first, then the
 * capture, and write the final state last, because the steps between still ask whether the share
 * is local.
 */
import type {
  ScreenShareCommandResult,
  ScreenShareSettings,
  ScreenShareStartRequest,
  ScreenShareUpdateRequest,
} from '@/shared/ipc/TrtcIpc'
import { idleScreenShareState } from '@/shared/trtc/idleState'
import { errorText } from '@/shared/utils/errorText'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { runCleanupStep } from '../runCleanupStep'
import { isScreen, pickString, type SdkRecord } from '../sdk/callbackRecord'
import type { CaptureSourceEntry } from '../sdk/contract'
import { normalizeTrtcStatistics } from '../statistics'
import { CaptureSources } from './CaptureSources'
import { canCapture, captureOnMainInstance, changeCapture, startSystemAudio } from './capture'
import { normalizeScreenShareSettings } from './encoderParams'
import type { ShareCameras } from './ShareCameras'
import { ShareLinkLog } from './ShareLinkLog'
import { ShareQuality } from './ShareQuality'
import type { ShareRenders } from './ShareRenders'
import type { ShareStatus } from './ShareStatus'
import type { ShareViewing, ShareVoice } from './ShareViewing'
import { captureNotStarted, SubRoomStart, sourceGone } from './SubRoomStart'
import type { SubRooms } from './SubRooms'

const logger = createMainLogger('TRTC')
const captureStartTimeoutMs = 10_000
const unknownUser = '无法识别当前 TRTC 用户'
const alreadySharing = '本端已有正在进行的屏幕共享'

/** The user's own share: on the instance of the main room, or in a sub room of its own. */
export class LocalShare {
  readonly link = new ShareLinkLog()
  readonly quality: ShareQuality
  readonly mainSources = new CaptureSources()
  /** A share on the main instance carries the system's sound, so its capture has to run. */
  capturesSystemAudio = false
  /**
   * Listed by the publisher's own instance. The ids match those of the main list, while the
   * entries stay with the instance that gave them.
   */
  readonly #subSources = new CaptureSources()
  /**
   * Runs from a start on the main instance until the capture is reported, the work is ended or
   * another start begins.
   */
  #mainStartTimer?: NodeJS.Timeout
  /**
   * Set while a start in a sub room is under way. It is also compared by identity, to tell a start
   * from one that has followed it.
   */
  #subStart?: SubRoomStart

  constructor(
    private readonly engine: MediaEngine,
    private readonly voice: ShareVoice,
    private readonly status: ShareStatus,
    private readonly rooms: SubRooms,
    private readonly renders: ShareRenders,
    private readonly cameras: ShareCameras,
    private readonly viewing: ShareViewing,
  ) {
    // The capturing instance is passed as a function because it changes between shares.
    this.quality = new ShareQuality(
      status,
      this.link,
      () => rooms.screenShareCaptureCloud,
      () => this.stopLocalScreenShare('当前设备或网络无法维持 1080P 画质，屏幕共享已停止'),
    )
    // Events without an entry in the table are ignored.
    rooms.publisher.onEvent = (name, record) => this.#publisherCallbacks[name]?.(record)
  }

  getActiveScreenShareSource(): CaptureSourceEntry | undefined {
    return this.#isOnAir ? this.#sources.shared : undefined
  }

  async startScreenShare(request: ScreenShareStartRequest): Promise<ScreenShareCommandResult> {
    const { subRoomId } = request
    return subRoomId
      ? this.#startScreenShareInSubRoom(subRoomId, request)
      : this.#startScreenShareOnMainInstance(request)
  }

  /**
   * Changes a running share without stopping it. A request without a sourceId keeps the current
   * source; resolution, frame rate and sound are taken from the request again.
   */
  updateScreenShare(request: ScreenShareUpdateRequest): ScreenShareCommandResult {
    const state = this.status.getScreenShareState()
    if (!this.#isOnAir) return this.#refuse('当前没有可调整的本地屏幕共享')
    const cloud = this.rooms.screenShareCaptureCloud
    const sources = this.#sources
    const sourceId = request.sourceId ?? sources.sharedId
    try {
      // A new listing is made just for a requested source that is unknown, such as a window opened
      // since the last one.
      if (request.sourceId && !sources.find(sourceId) && cloud?.listCaptureSources) {
        sources.list(cloud)
      }
      const source = sources.find(sourceId)
      if (!source || !canCapture(cloud)) {
        return this.#refuse(
          request.sourceId ? '所选共享源已失效，请重新选择' : '屏幕共享源已失效，请停止后重新共享',
        )
      }
      const settings = normalizeScreenShareSettings(request)
      const { systemAudio } = settings
      changeCapture(cloud, source, settings)
      // Set after changeCapture, so if that throws, the old source still counts as the shared one.
      sources.sharedId = sourceId
      this.link.restart(settings.resolution, settings.fps)
      this.status.updateScreenShareState({ ...state, systemAudio, settings })
      this.quality.beginScreenShareQualityVerification(settings.resolution, settings.fps, source)
      // `state` is the snapshot from before the update, so sound that stays as it was is not
      // touched.
      if (systemAudio !== state.systemAudio) this.#switchSystemAudio(systemAudio)
      logger.info('TRTC 屏幕共享设置已更新', { ...settings, sourceId })
      return this.#succeed()
    } catch (error) {
      return this.#refuse(errorText(error))
    }
  }

  stopScreenShare(keepSubRoom: boolean): ScreenShareCommandResult {
    if (!this.status.isLocal) return this.#refuse('当前不是你发起的屏幕共享')
    this.stopLocalScreenShare(undefined, keepSubRoom)
    return this.#succeed()
  }

  /** With an error the pages learn why. */
  stopLocalScreenShare(error?: string, keepSubRoom = false): void {
    // Comes before the state is read: it turns the camera off, and an older snapshot would write
    // the camera back as active.
    this.#endWork()
    const state = this.status.getScreenShareState()
    if (state.local) this.status.updateScreenShareState({ ...state, phase: 'stopping' })
    // Has to run while the state is still local, or neither capture would be stopped. The reset or
    // the error follows for that reason.
    this.#endCapture('stopLocalScreenShare', keepSubRoom)
    if (error) this.#showFailure(error)
    else this.resetScreenShareState()
  }

  failScreenShare(error: string): ScreenShareCommandResult {
    // Told before #endWork, which would give the waiting start the general reason of a capture
    // that did not begin.
    this.#subStart?.end(error)
    this.#endWork()
    this.#endCapture('failAfterError')
    return this.#showFailure(error)
  }

  /** Ends the user's share in a sub room, a start that is under way, and what he watches. */
  async flushScreenShareSub(reason: string): Promise<void> {
    this.viewing.forgetViewTarget()
    // The two instances are given up side by side, so a slow viewer does not hold up the
    // publisher.
    await Promise.all([this.rooms.viewer.flush(reason), this.#flushOwnRoom(reason)])
  }

  async releaseScreenShareSubRoom(): Promise<void> {
    // A start that is under way answers for itself.
    const isInSubRoom = this.status.isLocal && this.rooms.publishingInSubRoom
    if (isInSubRoom && !this.#subStart) this.stopLocalScreenShare()
    // Needed without a running share too: stopScreenShare(true) leaves the publisher in its room.
    await this.#flushOwnRoom('releaseRoom')
  }

  /** The SDK ended it, so there is nothing left to stop. */
  handleMainCaptureStopped(): void {
    if (!this.#isOnAir) return
    this.restoreSystemAudioAfterScreenShare()
    this.resetScreenShareState()
  }

  /** Without an own share the system's sound is on air only when the user wants it so. */
  restoreSystemAudioAfterScreenShare(): void {
    if (!this.capturesSystemAudio) return
    // Changed before reapply(), as in #switchSystemAudio, so that the new value is in place when
    // the voice settings are applied again.
    this.capturesSystemAudio = false
    const { cloud, state } = this.engine
    if (state.inRoom) this.voice.reapply()
    else runCleanupStep('stopSystemAudioLoopback', () => cloud?.stopSystemAudioLoopback?.())
  }

  resetScreenShareState(): void {
    this.#endWork()
    this.#forgetCapture()
    // If there is somebody to watch, his share takes the place of the own one and the state is not
    // emptied.
    if (this.viewing.showWatched()) return
    this.status.forgetOthers()
    this.status.showNobody()
  }

  dispose(): void {
    this.viewing.forgetViewTarget()
    // Ends a waiting start while the field still holds it. Its failure arrives later, finds the
    // field empty and merely answers the caller.
    this.#forgetOwnRoom()
    // Its failure is no news to the next user.
    this.#subStart = undefined
    this.rooms.viewer.dispose()
    this.rooms.publisher.dispose()
    this.capturesSystemAudio = false
    this.mainSources.forget()
    this.resetScreenShareState()
  }

  markLocalScreenShareStarted(by: string): void {
    const state = this.status.getScreenShareState()
    const { settings } = state
    // The SDK may report one capture more than once. The first report leaves 'starting', so later
    // ones change neither startedAt nor the quality check.
    if (!state.local || state.phase !== 'starting' || !settings) return
    clearTimeout(this.#mainStartTimer)
    this.status.updateScreenShareState({ ...state, phase: 'sharing', startedAt: Date.now() })
    logger.info('TRTC 屏幕共享已启动', { source: by })
    const { resolution, fps } = settings
    this.quality.beginScreenShareQualityVerification(resolution, fps, this.#sources.shared)
  }

  /**
   * Uses two kinds of no: #refuse leaves the state alone, for a share that should go on, while
   * failScreenShare ends the work and shows the error. An own share on the main instance is not
   * refused but replaced.
   */
  #startScreenShareOnMainInstance(request: ScreenShareStartRequest): ScreenShareCommandResult {
    const { engine, status, mainSources } = this
    const { cloud, state } = engine
    // That share is captured by another instance, which would go on.
    if (this.#subStart || (status.isLocal && this.rooms.publishingInSubRoom)) {
      return this.#refuse(alreadySharing)
    }
    if (!cloud || !state.inRoom) return this.failScreenShare('当前未进入 TRTC 房间')
    if (!state.userId) return this.failScreenShare(unknownUser)
    // With t_5 as owner, t_1001 is refused unless concurrent shares are allowed. No owner, or the
    // user himself, passes.
    const isOthers = status.ownerUserId !== null && status.ownerUserId !== state.userId
    if (isOthers && !status.screenShareConcurrent) {
      return this.#refuse('当前房间已有成员正在共享屏幕')
    }
    if (!canCapture(cloud)) return this.failScreenShare('当前 TRTC SDK 不支持屏幕共享')
    const source = mainSources.find(request.sourceId)
    if (!source) return this.failScreenShare(sourceGone)

    // That of a running share, which this one replaces.
    this.restoreSystemAudioAfterScreenShare()
    // Makes the state local before the capture begins, so a capture that throws halfway is still
    // stopped by failScreenShare.
    const settings = this.#showStarting(state.userId, request)
    try {
      captureOnMainInstance(cloud, source, settings)
    } catch (error) {
      return this.failScreenShare(errorText(error))
    }
    mainSources.sharedId = request.sourceId
    this.link.restart(settings.resolution, settings.fps)
    logger.info('TRTC 屏幕共享启动请求已提交', { ...settings, sourceId: request.sourceId })
    this.capturesSystemAudio = settings.systemAudio
    if (settings.systemAudio) this.voice.reapply()
    // markLocalScreenShareStarted clears it. Otherwise the share is stopped after 10 seconds and
    // the pages learn why.
    this.#mainStartTimer = setTimeout(() => {
      logger.warn('TRTC 屏幕共享启动超时')
      this.stopLocalScreenShare('屏幕共享启动超时')
    }, captureStartTimeoutMs)
    return this.#succeed()
  }

  async #startScreenShareInSubRoom(
    subRoomId: string,
    request: ScreenShareStartRequest,
  ): Promise<ScreenShareCommandResult> {
    const { publisher } = this.rooms
    // From here to the first await nothing else can run, so a second call finds the state local
    // and is refused.
    const { userId } = this.engine.state
    if (!userId) return this.#refuse(unknownUser)
    if (this.status.isLocal) return this.#refuse(alreadySharing)

    const start = new SubRoomStart(this.rooms, this.#subSources)
    this.#subStart = start
    const settings = this.#showStarting(userId, request)
    // A publisher may have been kept from an earlier share. In the same room it is used again;
    // going from share-1 to share-2 it is given up first.
    if (publisher.active && publisher.subRoomId !== subRoomId) {
      const meta = { from: publisher.subRoomId, to: subRoomId }
      logger.warn('TRTC 屏享 publisher 子实例残留旧房，释放后进入新子房', meta)
      publisher.flush('startNewSubRoom')
    }
    try {
      await start.run(subRoomId, request, settings)
    } catch (error) {
      return this.#finishSubRoomStartFailure(start, errorText(error))
    }
    // Emptied once the capture runs, so that a later onError is logged and no longer ends a start.
    this.#subStart = undefined
    this.link.restart(settings.resolution, settings.fps)
    this.markLocalScreenShareStarted('sub-room')
    logger.info('TRTC 屏享子房间共享已启动', { subRoomId })
    return this.#succeed()
  }

  /** A start that a newer one has followed leaves everything to it. */
  #finishSubRoomStartFailure(start: SubRoomStart, error: string): ScreenShareCommandResult {
    // After a stop followed at once by a new start, this is the older one. Cleaning up here would
    // tear down the room that the newer one uses.
    if (this.#subStart === start) {
      this.#subStart = undefined
      this.#endWork()
      // The field is already empty, so the flush does not end the same start again.
      this.#flushOwnRoom('subStartFailed')
      return this.#showFailure(error)
    }
    return this.#refuse(error)
  }

  #handleSubCaptureStopped(): void {
    // Unlike the main instance, the publisher has to be released as well, so this goes through the
    // whole stop.
    if (this.#isOnAir) this.stopLocalScreenShare()
  }

  /** A capture that ends while a share still starts was that of the share before. */
  get #isOnAir(): boolean {
    const { local, phase } = this.status.getScreenShareState()
    return local && phase === 'sharing'
  }

  get #sources(): CaptureSources {
    return this.rooms.publishingInSubRoom ? this.#subSources : this.mainSources
  }

  #showStarting(ownerUserId: string, request: ScreenShareStartRequest): ScreenShareSettings {
    // The timer of a share that is being replaced would otherwise stop the new one.
    clearTimeout(this.#mainStartTimer)
    const settings = normalizeScreenShareSettings(request)
    // Built from the idle state, so that an error or a start time of the share before is not
    // carried over.
    this.status.updateScreenShareState({
      ...idleScreenShareState,
      phase: 'starting',
      ownerUserId,
      local: true,
      systemAudio: settings.systemAudio,
      settings,
    })
    return settings
  }

  #switchSystemAudio(on: boolean): void {
    const { publishingInSubRoom, publisher } = this.rooms
    // On the main instance the voice settings decide about the loopback together with the flag.
    // The publisher has none of that and is switched directly.
    if (!publishingInSubRoom) {
      this.capturesSystemAudio = on
      this.voice.reapply()
    } else if (publisher.instance && on) startSystemAudio(publisher.instance)
    else publisher.instance?.stopSystemAudioLoopback?.()
  }

  /** Whom the user watches in another sub room, he goes on watching. */
  #flushOwnRoom(reason: string): Promise<void> {
    this.#forgetOwnRoom()
    return this.rooms.publisher.flush(reason)
  }

  #forgetOwnRoom(): void {
    // Comes before the publisher is flushed, so the waiting start gets its answer and does not run
    // on in a room that is being left.
    this.#subStart?.end(captureNotStarted)
    this.renders.publisher.cleanup()
    this.#subSources.forget()
  }

  #endWork(): void {
    // The field stays set on purpose of the identity check: the failed start finds itself there
    // and shows its error, unless a newer one has taken its place.
    this.#subStart?.end(captureNotStarted)
    clearTimeout(this.#mainStartTimer)
    this.quality.cancelScreenShareQualityVerification()
    this.cameras.stopCameraPublish()
  }

  #endCapture(reason: string, keepSubRoom = false): void {
    const { publishingInSubRoom, publisher } = this.rooms
    if (this.status.isLocal && publishingInSubRoom) {
      // The media stop in either case. With keepSubRoom the instance stays in its room, and the
      // next start there need not enter again.
      publisher.stopMedia()
      if (keepSubRoom) this.renders.publisher.cleanup()
      else this.#flushOwnRoom(reason)
    } else if (this.status.isLocal) {
      runCleanupStep('stopScreenCapture', () => this.engine.cloud?.stopScreenCapture?.())
    }
    // Sound of a share in a sub room belongs to the publisher, so the main instance has nothing to
    // restore then.
    if (!publishingInSubRoom) this.restoreSystemAudioAfterScreenShare()
    this.#forgetCapture()
  }

  #forgetCapture(): void {
    this.renders.main.cleanup()
    this.link.restart()
    // The entries stay, so an id that a page has already listed can be used for the next start.
    this.mainSources.sharedId = null
  }

  #succeed(): ScreenShareCommandResult {
    return { success: true, state: this.status.getScreenShareState() }
  }

  /** The pages learn why the own share is over, before they see again whom the user watches. */
  #showFailure(error: string): ScreenShareCommandResult {
    this.status.showError(error)
    this.viewing.showWatched()
    return this.#refuse(error)
  }

  #refuse(error: string): ScreenShareCommandResult {
    return { success: false, state: this.status.getScreenShareState(), error }
  }

  readonly #publisherCallbacks: Record<string, (record: SdkRecord) => void> = {
    onScreenCaptureStarted: () => this.#subStart?.markCaptured(),
    // Either this event or onScreenCaptureStarted proves that the capture runs. Frames of other
    // streams are passed over.
    onSendFirstLocalVideoFrame: (record) => {
      if (isScreen(record)) this.#subStart?.markCaptured()
    },
    // Versions of the SDK spell it in two ways.
    onScreenCaptureStoped: () => this.#handleSubCaptureStopped(),
    onScreenCaptureStopped: () => this.#handleSubCaptureStopped(),
    // Leaving the room after a stop also raises this. By then the state is no longer local and
    // nothing happens.
    onExitRoom: () => {
      if (this.status.isLocal) this.stopLocalScreenShare()
    },
    onError: (record) => {
      const fields = ['errMsg', 'message', 'description']
      const message = pickString(record, fields, '屏享子房间错误')
      // During a start the error is its answer. A running share goes on and the error is only
      // logged.
      if (this.#subStart) this.#subStart.end(message)
      else logger.warn('TRTC 屏享子实例运行错误', { message })
    },
    // The same figures serve the quality check and the publisher's renders, so they are normalised
    // once.
    onStatistics: (record) => {
      const statistics = normalizeTrtcStatistics(record)
      this.quality.evaluateScreenShareQuality(statistics)
      this.renders.publisher.handleStatistics(statistics)
    },
  }
}
