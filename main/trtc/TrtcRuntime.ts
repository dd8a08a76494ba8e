import { TrtcCloud } from 'trtc-sdk'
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
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { broadcast } from '../ipc/broadcast'
import { createMainLogger } from '../utils/mainLogger'
import type { MediaEngine } from './mediaEngine'
import { RemoteAudio } from './RemoteAudio'
import { ScreenShare } from './ScreenShare'
import { type SdkAnswer, SdkAnswers } from './SdkAnswers'
import { VoiceAudio } from './VoiceAudio'
import { VoiceRecording } from './VoiceRecording'

const logger = createMainLogger('TRTC')
const enterWait = 15_000
const answerWait = 3000

/** The one realtime media engine of the desktop process: who the user is, and in which room. */
export class TrtcRuntime implements MediaEngine {
  readonly enqueue = createSerialQueue()
  readonly audio = new VoiceAudio(this)
  readonly remoteAudio = new RemoteAudio(this)
  readonly recording = new VoiceRecording(this)
  readonly screenShare = new ScreenShare()

  readonly #switchInTurn = createSerialQueue()
  readonly #answers = new SdkAnswers()
  #cloud: TrtcCloud | null = null
  #state: TrtcState = idleTrtcState
  #isDevRoom = false

  constructor(private readonly createCloud = () => new TrtcCloud()) {}

  getState(): TrtcState {
    return structuredClone(this.#state)
  }

  isInRoom(): boolean {
    return this.#state.inRoom
  }

  isDevRoom(): boolean {
    return this.#isDevRoom
  }

  /** The name of the screen or window that this user shares, for the recorder to take the same. */
  getActiveScreenShareSourceTitle(): string {
    return ''
  }

  cloud(): TrtcCloud {
    if (this.#cloud) return this.#cloud
    const cloud = this.createCloud()
    cloud.setTRTCCloudCallback((callback, values) => {
      // An instance that was given up may still have something to say.
      if (cloud === this.#cloud) this.#hear({ callback, values })
    })
    this.#cloud = cloud
    return cloud
  }

  init({ sdkAppId, userId }: TrtcInitRequest): TrtcState {
    const isSameUser = this.#state.sdkAppId === sdkAppId && this.#state.userId === userId
    if (this.#state.initialized && isSameUser) return this.getState()
    this.#release()
    this.cloud()
    this.#change({ phase: 'initialized', initialized: true, sdkAppId, userId })
    logger.info('TRTC 主实例已初始化', { sdkAppId, userId })
    return this.getState()
  }

  enterRoom(request: TrtcEnterRoomRequest): Promise<TrtcCommandResult> {
    return this.enqueue(() => this.#enter(request))
  }

  exitRoom(): Promise<TrtcCommandResult> {
    return this.enqueue(async () => {
      await this.#leave()
      return { ok: true, state: this.getState() }
    })
  }

  logout(): Promise<TrtcState> {
    return this.enqueue(async () => {
      await this.#leave()
      this.#release()
      return this.getState()
    })
  }

  switchRole(role: TrtcRole): Promise<CommandResult> {
    return this.#switchInTurn(async () => {
      const { room, inRoom } = this.#state
      if (!inRoom || !room) return { success: false, error: '当前未进入 TRTC 房间' }
      if (room.role === role) return { success: true }

      const answered = this.#answers.next(['onSwitchRole'], answerWait)
      this.cloud().switchRole(role, '')
      const answer = await answered
      if (!answer) return { success: false, error: 'TRTC 角色切换超时' }
      const { code, text } = readFailure(answer, 'TRTC 角色切换失败')
      if (code !== 0) return { success: false, error: text }
      room.role = role
      return { success: true }
    })
  }

  async #enter(request: TrtcEnterRoomRequest): Promise<TrtcCommandResult> {
    const { roomId = null, strRoomId = null, scene, role = null } = request
    this.init(request)
    this.audio.forbidPublishing()
    const { room, inRoom } = this.#state
    const isThere =
      room?.roomId === roomId && room.strRoomId === strRoomId && room.scene === scene && inRoom
    if (isThere) return { ok: true, state: this.getState() }

    await this.#leave()
    this.#isDevRoom = request.isDev === true
    this.#change({
      phase: 'entering',
      room: { roomId, strRoomId, scene, role },
      lastError: null,
    })
    const answered = this.#answers.next(['onEnterRoom', 'onError'], enterWait)
    this.cloud().enterRoom({ ...request, roomId: roomId ?? 0, strRoomId: strRoomId ?? '' }, scene)
    return this.#settleEntry(await answered)
  }

  async #settleEntry(answer: SdkAnswer | null): Promise<TrtcCommandResult> {
    if (this.#state.phase !== 'entering') {
      return { ok: false, state: this.getState(), error: 'TRTC 操作已取消' }
    }
    if (!answer) {
      await this.#leave()
      return this.#failEntry('TRTC 进房超时', 'enterRoomTimeout')
    }
    if (answer.callback === 'onEnterRoom' && Number(answer.values.result) > 0) {
      this.#change({ phase: 'inRoom', inRoom: true })
      this.#tell('roomConnected', this.getState())
      return { ok: true, state: this.getState() }
    }
    const { code, text } = readFailure(answer, 'TRTC 进房失败')
    return this.#failEntry(text, 'error', { code, message: text })
  }

  #failEntry(error: string, event: string, data?: unknown): TrtcCommandResult {
    this.#change({ phase: 'failed', inRoom: false, room: null, lastError: error })
    this.#tell(event, data ?? this.getState())
    return { ok: false, state: this.getState(), error }
  }

  /** Every room gets a fresh instance, so that late callbacks of the last one reach nobody. */
  async #leave(): Promise<void> {
    this.recording.end()
    this.audio.forbidPublishing()
    if (!this.#state.room) {
      if (this.#state.initialized) this.#change({ phase: 'initialized' })
      return
    }

    this.#change({ phase: 'exiting', inRoom: false })
    this.audio.applyVoicePreferences({ skipDevices: true })
    const answered = this.#answers.next(['onExitRoom'], answerWait)
    this.cloud().exitRoom()
    const answer = await answered
    // Another user's instance has taken the place of this one.
    if (this.#state.phase !== 'exiting') return
    this.#forgetRoom(answer, true)
    this.#cloud?.destroy()
    this.#cloud = null
  }

  #forgetRoom(answer: SdkAnswer | null, expected: boolean): void {
    this.#isDevRoom = false
    this.#change({ phase: 'initialized', inRoom: false, room: null })
    const reason = answer?.values.reason ?? 0
    this.#tell('roomDisconnected', { state: this.getState(), reason, expected })
  }

  #release(): void {
    this.recording.end()
    this.#cloud?.destroy()
    this.#cloud = null
    this.#state = idleTrtcState
    this.#answers.cancel()
  }

  #hear(answer: SdkAnswer): void {
    const { callback, values } = answer
    if (callback === 'onTestMicVolume') this.audio.onTestMicVolume(Number(values.volume))
    if (callback === 'onExitRoom' && this.#state.inRoom) {
      this.recording.end()
      this.audio.forbidPublishing()
      this.#forgetRoom(answer, false)
    }
    if (callback === 'onError' && this.#state.inRoom) {
      const { code, text } = readFailure(answer, 'TRTC error')
      this.#change({ lastError: text })
      this.#tell('error', { code, message: text })
    }
    this.#answers.hear(answer)
  }

  #change(change: Partial<TrtcState>): void {
    this.#state = { ...this.#state, ...change }
  }

  #tell(type: string, data: unknown): void {
    broadcast(trtcIpc.event, { type, data })
  }
}

function readFailure({ values }: SdkAnswer, fallback: string): { code: number; text: string } {
  const code = Number(values.errCode ?? values.result ?? -1)
  return { code, text: String(values.errMsg || `${fallback}: ${code}`) }
}

export const trtcRuntime = new TrtcRuntime()
