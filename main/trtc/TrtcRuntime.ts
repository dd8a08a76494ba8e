import type { CommandResult } from '@/shared/ipc/AppIpc'
import {
  type TrtcCommandResult,
  type TrtcEnterRoomRequest,
  type TrtcInitRequest,
  type TrtcRole,
  type TrtcState,
  trtcIpc,
} from '@/shared/ipc/TrtcIpc'
import { idleTrtcState } from '@/shared/trtc/idleState'
import { errorText } from '@/shared/utils/errorText'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { broadcast } from '../ipc/broadcast'
import { createMainLogger } from '../utils/mainLogger'
import { VoiceAudio } from './audio/VoiceAudio'
import { VoiceRecording } from './audio/VoiceRecording'
import type { Credential, MediaEngine } from './mediaEngine'
import { Acknowledgement } from './rooms/Acknowledgement'
import { RoleSwitch } from './rooms/RoleSwitch'
import { runCleanupStep } from './runCleanupStep'
import {
  isRecord,
  pickNumber,
  pickString,
  readCallback,
  type SdkRecord,
} from './sdk/callbackRecord'
import type { SdkInstance } from './sdk/contract'
import { createTrtcCloud } from './sdk/loadSdk'
import { ScreenShare } from './share/ScreenShare'
import { normalizeTrtcStatistics } from './statistics'

const logger = createMainLogger('TRTC')
const entryWait = 15_000
const exitWait = 3000
const longestLoss = 15_000
const cancelled = 'TRTC 操作已取消'

/** Ends whatever the instance still does. */
const finalSteps = [
  'stopSystemAudioLoopback',
  'stopScreenCapture',
  'stopAllRemoteView',
  'stopLocalPreview',
  'stopLocalAudio',
  'exitRoom',
] as const

type TrtcRoom = NonNullable<TrtcState['room']>

/** The one realtime media engine of the desktop process: who the user is, and in which room. */
export class TrtcRuntime implements MediaEngine {
  readonly enqueue = createSerialQueue()
  readonly audio: VoiceAudio = new VoiceAudio(
    this,
    () => this.screenShare.capturesSystemAudio,
    () => this.screenShare.watchedShare,
  )
  readonly recording = new VoiceRecording(this)
  readonly screenShare = new ScreenShare(this, this.audio)

  state: TrtcState = idleTrtcState
  lastAuth: Credential | null = null
  isDev = false
  cloud: SdkInstance | null = null

  readonly #entry = new Acknowledgement<TrtcCommandResult>()
  readonly #exit = new Acknowledgement<boolean>()
  readonly #roles = new RoleSwitch(this, (role) => {
    const { room } = this.state
    if (room) this.#change({ room: { ...room, role } })
  })
  #lossTimer?: NodeJS.Timeout
  /** Counts the users; what was begun for one changes nothing for the next. */
  #generation = 0

  constructor(readonly createCloud = createTrtcCloud) {}

  init(request: TrtcInitRequest): TrtcState {
    const { sdkAppId, userId, userSig, expireAt } = request
    const { state } = this
    if (this.cloud && state.sdkAppId === sdkAppId && state.userId === userId) return this.getState()
    if (this.cloud) this.#release()
    this.lastAuth = { sdkAppId, userId, userSig, roomId: 0 }
    this.ensureSettingsCloud()
    this.#change({ ...idleTrtcState, phase: 'initialized', initialized: true, sdkAppId, userId })
    logger.info('TRTC 主实例已初始化', { sdkAppId, userId, expireAt })
    return this.getState()
  }

  enterRoom(request: TrtcEnterRoomRequest): Promise<TrtcCommandResult> {
    return this.enqueue(() => this.#enterRoom(request))
  }

  exitRoom(): Promise<TrtcCommandResult> {
    // At once: the rooms of shares come first, and may take seconds.
    this.audio.forbidPublishing()
    return this.enqueue(async () => {
      await this.#exitRoom()
      return this.#succeeded()
    })
  }

  logout(): Promise<TrtcState> {
    this.audio.forbidPublishing()
    return this.enqueue(async () => {
      if (this.cloud) {
        this.audio.endMicTest()
        await this.#exitRoom({ forGood: true })
      }
      this.#release()
      logger.info('TRTC 主实例已释放')
      return this.getState()
    })
  }

  getState(): TrtcState {
    return structuredClone(this.state)
  }

  switchRole(role: TrtcRole): Promise<CommandResult> {
    return this.#roles.switchTo(role)
  }

  ensureSettingsCloud(): SdkInstance {
    if (this.cloud) return this.cloud
    const cloud = this.createCloud()
    this.cloud = cloud
    try {
      cloud.setVideoRenderFPS?.(-1)
      logger.info('TRTC 自定义视频渲染帧率限制已关闭')
    } catch (error) {
      logger.warn('TRTC 自定义视频渲染帧率限制关闭失败', { error: errorText(error) })
    }
    cloud.setTRTCCloudCallback?.((args) => this.#handleCallback(args))
    return cloud
  }

  ensureInRoomCloud(): SdkInstance {
    if (!this.cloud || !this.state.inRoom) throw new Error('当前未进入 TRTC 房间')
    return this.cloud
  }

  emitEvent(type: string, data: unknown): void {
    broadcast(trtcIpc.event, { type, data })
  }

  async #enterRoom(request: TrtcEnterRoomRequest): Promise<TrtcCommandResult> {
    const { sdkAppId, userId, userSig, roomId = 0, strRoomId = '', scene, role } = request
    const target = { roomId: roomId || null, strRoomId: strRoomId || null, scene }
    this.audio.forbidPublishing()
    this.init(request)
    if (this.state.inRoom && !this.#isIn(target)) {
      const generation = this.#generation
      await this.#exitRoom()
      if (generation !== this.#generation) return this.#cancelled()
      this.init(request)
    }
    this.lastAuth = { sdkAppId, userId, userSig, roomId }
    this.isDev = request.isDev === true
    if (this.state.inRoom) return this.#succeeded()

    this.#change({ phase: 'entering', room: { ...target, role: role ?? null }, lastError: null })
    const answered = this.#entry.wait(entryWait, () => this.#abortEntry())
    const { privateMapKey, businessInfo, streamId, userDefineRecordId } = request
    const identity = { sdkAppId, userId, userSig, roomId, strRoomId, role }
    const options = { privateMapKey, businessInfo, streamId, userDefineRecordId }
    try {
      this.cloud?.enterRoom?.({ ...identity, ...options }, scene)
    } catch (error) {
      this.#entry.settle(this.#failEntry(errorText(error)))
    }
    return answered
  }

  #isIn(target: Omit<TrtcRoom, 'role'>): boolean {
    const { room } = this.state
    return (
      room?.roomId === target.roomId &&
      room.strRoomId === target.strRoomId &&
      room.scene === target.scene
    )
  }

  async #abortEntry(): Promise<TrtcCommandResult> {
    const generation = this.#generation
    const error = 'TRTC 进房超时'
    await this.#exitRoom()
    if (generation !== this.#generation) return this.#cancelled()
    const answer = this.#failEntry(error)
    this.emitEvent('enterRoomTimeout', answer.state)
    return answer
  }

  /** Leaves the rooms of shares, then the main one. The next room gets a new instance. */
  async #exitRoom({ forGood = false } = {}): Promise<void> {
    const generation = this.#generation
    await this.screenShare.flushScreenShareSub('exitRoom')
    if (!this.cloud || generation !== this.#generation) return
    this.audio.setParentRoomAudioMuted(false)
    this.recording.end()
    const left: Partial<TrtcState> = {
      phase: forGood ? 'idle' : 'initialized',
      inRoom: false,
      room: null,
    }
    if (!this.state.inRoom && this.state.phase !== 'entering') {
      this.#change(left)
      this.audio.forgetRoom()
      this.screenShare.restoreSystemAudioAfterScreenShare()
      this.screenShare.resetScreenShareState()
      return
    }

    this.#endRoom('TRTC 房间正在退出')
    this.#change({ phase: 'exiting', inRoom: false })
    this.audio.quarantineRoomAudio()
    const answered = this.#exit.wait(exitWait, () => false)
    runCleanupStep('exitRoom', () => this.cloud?.exitRoom?.())
    const acknowledged = await answered
    if (generation !== this.#generation) return
    if (!forGood) await this.#recreateCloud(acknowledged)
    if (generation !== this.#generation) return
    this.#change(left)
    this.audio.forgetRoom()
    this.isDev = false
  }

  /** What ends with a room, whoever ends it. */
  #endRoom(reason: string): void {
    clearTimeout(this.#lossTimer)
    this.#roles.end(reason)
    this.audio.forbidPublishing()
    this.screenShare.restoreSystemAudioAfterScreenShare()
    this.screenShare.stopCaptureBeforeExit()
    this.screenShare.resetScreenShareState()
  }

  /** Late callbacks of the old room then reach nobody. */
  async #recreateCloud(acknowledged: boolean): Promise<void> {
    if (!acknowledged) logger.warn('TRTC 退房回调超时，重建原生实例避免迟到回调污染下一房间')
    this.#destroyCloud('destroyTrtcNativeCloudAfterExit')
    try {
      this.ensureSettingsCloud()
      await this.audio.restoreDevices()
    } catch (error) {
      // The next entry tries again, and tells the user.
      logger.error('TRTC 原生实例重建失败', { error: errorText(error) })
      return
    }
    logger.info('TRTC 原生实例已重建', { reason: acknowledged ? 'roomSwitch' : 'exitTimeout' })
  }

  #destroyCloud(step: string): void {
    const { cloud } = this
    this.cloud = null
    this.audio.forgetAppliedValues()
    runCleanupStep('unbindCloudEvents', () => cloud?.setTRTCCloudCallback?.(() => {}))
    runCleanupStep(step, () => cloud?.destroy?.())
  }

  /** Takes everything of this user down at once, and answers whoever still waits for the SDK. */
  #release(): void {
    const { cloud } = this
    this.screenShare.dispose()
    if (cloud) {
      this.recording.end()
      this.audio.endMicTest()
      for (const step of finalSteps) runCleanupStep(step, () => cloud[step]?.())
    }
    this.#destroyCloud('destroyTrtcNativeCloud')

    this.#generation++
    this.#entry.settle(this.#cancelled())
    this.#exit.settle(false)
    this.#roles.end(cancelled)
    clearTimeout(this.#lossTimer)
    this.audio.reset()
    this.isDev = false
    this.state = idleTrtcState
  }

  readonly #callbacks: Record<string, (record: SdkRecord) => void> = {
    onEnterRoom: (record) => this.#handleEntry(record),
    onExitRoom: (record) => this.#handleExit(record),
    onError: (record) => this.#handleError(record),
    onWarning: (record) =>
      logger.warn('TRTC SDK 警告', {
        code: pickNumber(record, ['warningCode', 'code'], -1),
        message: pickString(record, ['warningMsg', 'message']),
      }),
    onSwitchRole: (record) => this.#roles.handleAnswer(record),
    onConnectionLost: () => this.#handleConnectionLost(),
    onTryToReconnect: () => this.emitEvent('connectionReconnecting', { state: this.getState() }),
    onConnectionRecovery: () => {
      clearTimeout(this.#lossTimer)
      this.emitEvent('connectionRecovered', { state: this.getState() })
    },
    onSystemAudioLoopbackError: (record) =>
      this.emitEvent('systemAudioLoopbackError', {
        code: pickNumber(record, ['errCode', 'code'], -1),
        message: pickString(record, ['errMsg', 'message'], 'system audio loopback error'),
      }),
    onNetworkQuality: (record) => {
      const local = isRecord(record.localQuality) ? record.localQuality : record
      const quality = pickNumber(local, ['quality'], -1)
      if (quality >= 0) broadcast(trtcIpc.networkQuality, { quality })
    },
    onStatistics: (record) => {
      const statistics = normalizeTrtcStatistics(record)
      if (statistics.rtt >= 0) broadcast(trtcIpc.networkQuality, { rtt: statistics.rtt })
      this.screenShare.handleMainStatistics(statistics)
    },
  }

  #handleCallback(args: readonly unknown[]): void {
    const { name, record } = readCallback(args)
    this.#callbacks[name]?.(record)
    this.audio.handleCallback(name, record)
    this.screenShare.handleMainCallback(name, record)
  }

  #handleEntry(record: SdkRecord): void {
    const code = pickNumber(record, ['result', 'code', 'errCode'], 0)
    if (!this.#entry.isPending || this.state.phase !== 'entering') {
      this.#entry.settle(this.#cancelled())
      // In a room it is the same answer once more.
      if (code <= 0 || this.state.inRoom) return
      logger.warn('收到已放弃进房请求的成功回调，立即退房', { code })
      runCleanupStep('exitRoomAfterLateEnter', () => this.cloud?.exitRoom?.())
      return
    }
    if (code <= 0) {
      const message = pickString(record, ['message', 'errMsg'], `TRTC 进房失败: ${code}`)
      const answer = this.#failEntry(message)
      this.emitEvent('error', { code, message })
      this.#entry.settle(answer)
      return
    }
    this.#change({ phase: 'inRoom', inRoom: true, lastError: null })
    this.audio.handleRoomEntered()
    this.emitEvent('roomConnected', this.getState())
    this.screenShare.handleRoomEntered()
    this.#entry.settle(this.#succeeded())
  }

  #handleExit(record: SdkRecord): void {
    const reason = pickNumber(record, ['reason'], 0)
    // The answer to an attempt before this one, which was given up.
    const isLate = this.#entry.isPending
    const expected = isLate || this.state.phase === 'exiting'
    if (!isLate) {
      this.#endRoom('TRTC 房间已退出')
      this.audio.handleRoomLeft()
      this.#change({ phase: 'initialized', inRoom: false, room: null })
      this.#exit.settle(true)
    }
    this.emitEvent('roomDisconnected', { state: this.getState(), reason, expected })
  }

  /** Inside a room an error is only told; the page decides. */
  #handleError(record: SdkRecord): void {
    const code = pickNumber(record, ['errCode', 'code'], -1)
    const message = pickString(record, ['errMsg', 'message'], `TRTC error: ${code}`)
    const wasEntering = this.state.phase === 'entering'
    if (wasEntering) this.#failEntry(message)
    else this.#change({ lastError: message })
    this.emitEvent('error', { code, message })
    this.#entry.settle({ ok: false, state: this.getState(), error: message })
    this.screenShare.handleMainError(message)
    if (wasEntering) runCleanupStep('exitRoomAfterEnterError', () => this.cloud?.exitRoom?.())
  }

  #handleConnectionLost(): void {
    clearTimeout(this.#lossTimer)
    this.emitEvent('connectionLost', { state: this.getState() })
    this.#lossTimer = setTimeout(() => {
      if (!this.state.inRoom) return
      this.emitEvent('connectionLostTimeout', { state: this.getState() })
      const { cloud } = this
      this.enqueue(async () => {
        // A room that was entered meanwhile has an instance of its own.
        if (cloud === this.cloud) await this.#exitRoom()
      }).catch((error) => logger.error('TRTC 断线超时退房失败', { error: errorText(error) }))
    }, longestLoss)
  }

  #change(change: Partial<TrtcState>): void {
    this.state = { ...this.state, ...change }
  }

  #succeeded(): TrtcCommandResult {
    return { ok: true, state: this.getState() }
  }

  #failEntry(error: string): TrtcCommandResult {
    this.#change({ phase: 'failed', inRoom: false, room: null, lastError: error })
    return { ok: false, state: this.getState(), error }
  }

  #cancelled(): TrtcCommandResult {
    return { ok: false, state: this.getState(), error: cancelled }
  }
}

export const trtcRuntime = new TrtcRuntime()
