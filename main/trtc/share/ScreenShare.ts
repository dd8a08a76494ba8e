import type { MessagePortMain } from 'electron'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import type {
  ScreenCaptureSource,
  ScreenShareCommandResult,
  ScreenShareRenderAttach,
  ScreenShareStartRequest,
  ScreenShareState,
  ScreenShareUpdateRequest,
  ScreenShareViewTarget,
} from '@/shared/ipc/TrtcIpc'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { runCleanupStep } from '../runCleanupStep'
import { isAvailable, isScreen, pickUserId, type SdkRecord, sizeOf } from '../sdk/callbackRecord'
import type { CaptureSourceEntry, SdkInstance } from '../sdk/contract'
import type { TrtcStatistics } from '../statistics'
import { LocalShare } from './LocalShare'
import { RemoteShares } from './RemoteShares'
import { ShareCameras } from './ShareCameras'
import { ShareRenders } from './ShareRenders'
import { ShareStatus } from './ShareStatus'
import { ShareViewing, type ShareVoice } from './ShareViewing'
import { SubRooms } from './SubRooms'

const logger = createMainLogger('TRTC')

/** Everything about shared screens and the cameras beside them: own ones, and those of others. */
export class ScreenShare {
  readonly #status = new ShareStatus()
  readonly #rooms: SubRooms
  readonly #renders: ShareRenders
  readonly #cameras: ShareCameras
  readonly #viewing: ShareViewing
  readonly #local: LocalShare
  readonly #remote: RemoteShares

  constructor(
    private readonly engine: MediaEngine,
    voice: ShareVoice,
  ) {
    const status = this.#status
    const rooms = new SubRooms(engine)
    this.#rooms = rooms
    const renders = new ShareRenders(engine, status, rooms)
    this.#renders = renders
    this.#cameras = new ShareCameras(engine, status, rooms, renders)
    this.#viewing = new ShareViewing(engine, voice, status, rooms, renders, this.#cameras)
    this.#local = new LocalShare(
      engine,
      voice,
      status,
      rooms,
      renders,
      this.#cameras,
      this.#viewing,
    )
    this.#remote = new RemoteShares(engine, status, renders, this.#cameras, this.#local)
  }

  // What pages ask.

  getScreenShareState(): ScreenShareState {
    return this.#status.getScreenShareState()
  }

  getScreenCaptureSources(): CommandResult & { sources: ScreenCaptureSource[] } {
    return this.#local.mainSources.getScreenCaptureSources(() => this.engine.ensureInRoomCloud())
  }

  /** The screen or window that this user shares, for the recorder to take the same. */
  getActiveScreenShareSource(): CaptureSourceEntry | undefined {
    return this.#local.getActiveScreenShareSource()
  }

  startScreenShare(request: ScreenShareStartRequest): Promise<ScreenShareCommandResult> {
    return this.#local.startScreenShare(request)
  }

  updateScreenShare(request: ScreenShareUpdateRequest): ScreenShareCommandResult {
    return this.#local.updateScreenShare(request)
  }

  stopScreenShare(keepSubRoom = false): ScreenShareCommandResult {
    return this.#local.stopScreenShare(keepSubRoom)
  }

  async releaseScreenShareSubRoom(): Promise<{ success: true }> {
    await this.#local.releaseScreenShareSubRoom()
    return { success: true }
  }

  setScreenShareViewTarget(target: ScreenShareViewTarget | null): Promise<CommandResult> {
    return this.#viewing.setScreenShareViewTarget(target)
  }

  setScreenShareMode(concurrent: boolean): void {
    this.#remote.setScreenShareMode(concurrent)
  }

  setScreenShareAudioVolume(userId: string, volume: number): CommandResult {
    return this.#viewing.setScreenShareAudioVolume(userId, volume)
  }

  startCameraPublish(): CommandResult {
    return this.#cameras.startCameraPublish()
  }

  stopCameraPublish(): { success: true } {
    return this.#cameras.stopCameraPublish()
  }

  attachScreenShareView(payload: ScreenShareRenderAttach, port: MessagePortMain): void {
    this.#renders.attachScreenShareView(payload, port)
  }

  // What the main room asks.

  get capturesSystemAudio(): boolean {
    return this.#local.capturesSystemAudio
  }

  /** The instance that plays it. */
  get watchedShare(): SdkInstance | null {
    return this.#rooms.viewer.instance
  }

  /** Hears every callback of the main instance; those about shares and cameras are its own. */
  handleMainCallback(name: string, record: SdkRecord): void {
    this.#callbacks[name]?.(record)
    const userId = pickUserId(record)
    if (userId) this.#userCallbacks[name]?.(userId, record)
  }

  /** Statistics of the main instance. */
  handleMainStatistics(statistics: TrtcStatistics): void {
    if (!this.#status.ownerUserId) return
    this.#local.link.handleStatistics(statistics, this.getScreenShareState())
    this.#local.quality.evaluateScreenShareQuality(statistics)
    this.#renders.main.handleStatistics(statistics)
  }

  /** Shows a share that was announced before the room's entry was answered. */
  handleRoomEntered(): void {
    this.#remote.handleRoomEntered()
  }

  /** The SDK reported an error of the main instance. */
  handleMainError(message: string): void {
    const { local, phase } = this.getScreenShareState()
    if (local && phase === 'starting') this.#local.failScreenShare(message)
  }

  /** Leaves the rooms of own and watched shares; an exit from the main room begins with it. */
  flushScreenShareSub(reason: string): Promise<void> {
    return this.#local.flushScreenShareSub(reason)
  }

  restoreSystemAudioAfterScreenShare(): void {
    this.#local.restoreSystemAudioAfterScreenShare()
  }

  /** Ends what the main instance captures, in the middle of an exit. */
  stopCaptureBeforeExit(): void {
    const { cloud } = this.engine
    if (this.#status.isLocal) {
      runCleanupStep('stopScreenCaptureBeforeExit', () => cloud?.stopScreenCapture?.())
    }
    runCleanupStep('stopLocalPreviewBeforeExit', () => cloud?.stopLocalPreview?.())
  }

  /** No share outlives the main room, even if the server ends that one. */
  resetScreenShareState(): void {
    this.flushScreenShareSub('roomLeft')
    this.#local.mainSources.forget()
    this.#local.resetScreenShareState()
  }

  /** Gives everything up at once: another user signs in, or the process ends. */
  dispose(): void {
    this.#local.dispose()
    this.#viewing.forgetVolumes()
  }

  readonly #callbacks: Record<string, (record: SdkRecord) => void> = {
    onScreenCaptureStarted: () => this.#local.markLocalScreenShareStarted('captureStarted'),
    onSendFirstLocalVideoFrame: (record) => {
      if (isScreen(record)) this.#local.markLocalScreenShareStarted('firstFrame')
    },
    // Versions of the SDK spell it in two ways.
    onScreenCaptureStoped: () => this.#local.handleMainCaptureStopped(),
    onScreenCaptureStopped: () => this.#local.handleMainCaptureStopped(),
    onScreenCapturePaused: () => this.#tell('screenSharePaused'),
    onScreenCaptureResumed: () => this.#tell('screenShareResumed'),
    onScreenCaptureCovered: () => this.#tell('screenShareCovered'),
  }

  readonly #userCallbacks: Record<string, (userId: string, record: SdkRecord) => void> = {
    onUserSubStreamAvailable: (userId, record) =>
      this.#remote.handleRemoteScreenShareAvailable(userId, isAvailable(record)),
    onUserVideoAvailable: (userId, record) =>
      this.#cameras.handleRemoteCameraAvailable(userId, isAvailable(record)),
    onRemoteUserLeaveRoom: (userId) => this.#remote.handleRemoteUserLeft(userId),
    onFirstVideoFrame: (userId, record) => {
      if (isScreen(record)) this.#renders.main.handleFirstVideoFrame(userId, ...sizeOf(record))
      else logger.info('TRTC 远端摄像头首帧', { userId })
    },
  }

  #tell(type: string): void {
    this.engine.emitEvent(type, this.getScreenShareState())
  }
}
