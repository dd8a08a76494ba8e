/*
 * Connects the SDK's custom rendering with the ports of pages. Attaching a stream gives the SDK a
 * buffer and a callback and then opens the port; from there frames find their session by stream
 * type, and those that fit its user and buffer are handed on. The map of sessions is the shared
 * state: a session that has left it gets no more frames or messages. Statistics and first-frame
 * events bind a remote screen again as long as no picture of it has come. Sessions end through
 * cleanup.
 */
import type { MessagePortMain } from 'electron'
import type { ScreenShareRenderAttach } from '@/shared/ipc/TrtcIpc'
import { frameBytes, maxFrameBytes, pixelFormat } from '@/shared/trtc/framePort'
import { errorText } from '@/shared/utils/errorText'
import { createMainLogger } from '../../utils/mainLogger'
import { runCleanupStep } from '../runCleanupStep'
import {
  type RenderCallback,
  type SdkInstance,
  SdkStream,
  type SdkStreamType,
} from '../sdk/contract'
import type { TrtcStatistics } from '../statistics'
import {
  FrameRenderSession,
  newNativeBuffer,
  type RenderTarget,
  renderLog,
} from './FrameRenderSession'

export type { RenderTarget } from './FrameRenderSession'

interface RenderStats {
  userId: string
  streamType: SdkStreamType
  fps: number
  width: number
  height: number
}

export interface RenderPipelineHost {
  /** Throws the text that the page is told when there is no instance. */
  ensureRenderCloud(): SdkInstance
  getCloud(): SdkInstance | null
  selfUserId(): string
  /** Throws the text that the page is told when it may not see this. */
  validateAttach(target: RenderTarget): void
  /** Whether a view of this user that stays dark is bound again. */
  isPrimaryRemoteView(userId: string): boolean
  onRenderStats(stats: RenderStats): void
}

/** How long a dark view has before it is bound once more. */
const recoveryIntervalMs = 2500

const logger = createMainLogger(renderLog)

const atLeast0 = (value: unknown) => Math.max(0, Number(value) || 0)
const toSide = (value: unknown) => Math.trunc(atLeast0(value))

/** Sends the video of one SDK instance to pages, a stream of each type to one port. */
export class ScreenShareRenderPipeline {
  private readonly sessions = new Map<SdkStreamType, FrameRenderSession>()

  constructor(private readonly host: RenderPipelineHost) {}

  /** The session that shows a screen. */
  get primarySubSession(): RenderTarget | undefined {
    return this.getSession(SdkStream.SCREEN)
  }

  get hasLocalSession(): boolean {
    return [...this.sessions.values()].some(({ local }) => local)
  }

  getSession(streamType: SdkStreamType): RenderTarget | undefined {
    return this.sessions.get(streamType)
  }

  /** Shows a stream on a port; whatever prevents it is told there. */
  attach(payload: ScreenShareRenderAttach, port: MessagePortMain): void {
    const { userId, local, streamType = SdkStream.SCREEN } = payload
    const session = this.sessions.get(streamType)
    // The same stream asked for again, as by another window, changes only the port; the SDK isn't
    // called.
    if (session?.userId === userId && session.local === local) {
      this.transferPort(session, port)
      return
    }
    this.cleanup(streamType)
    try {
      const bound = this.bind({ userId, local, streamType }, port)
      logger.info('TRTC 屏享渲染通道已连接', { userId, local, streamType })
      this.openPort(bound)
      logger.info('TRTC 屏享渲染通道已就绪，等待共享缓冲或使用拷贝传帧')
    } catch (error) {
      // The error has to be posted before the port is closed. cleanup closes it only when bind got
      // as far as storing the session, so the close below serves a start that was refused earlier.
      port.postMessage({ type: 'error', error: errorText(error) })
      this.cleanup(streamType)
      port.close()
    }
  }

  /** Ends the session of that stream type, or every one. */
  cleanup(streamType?: SdkStreamType): void {
    // Compared with undefined because the camera's stream type is 0, which a plain truth test
    // would take for a wish to end every session. The list is a copy, so the map can shrink in the
    // loop.
    const ending = [...this.sessions.values()].filter(
      (session) => streamType === undefined || session.streamType === streamType,
    )
    for (const session of ending) {
      // Leaves the map first: frames that still come find no session, hasLocalSession counts just
      // the others, and the port's close handler doesn't start a second clean-up.
      this.sessions.delete(session.streamType)
      if (!session.local) this.releaseRemoteSubscribe(session.userId, session.streamType)
      else if (!this.hasLocalSession) {
        // This callback is registered per pixel format, not per stream, so it goes only with the
        // last local session.
        runCleanupStep('removeLocalRenderCallback', () =>
          this.host.getCloud()?.removeLocalRenderCallback?.(pixelFormat),
        )
      }
      runCleanupStep('releaseVideoBuffer', () => this.bindNativeBuffer(session, 0, 0))
      session.port.close()
    }
  }

  releaseRemoteSubscribe(userId: string, streamType: SdkStreamType = SdkStream.SCREEN): void {
    runCleanupStep('stopRemoteView', () =>
      this.host.getCloud()?.stopRemoteView?.(userId, streamType),
    )
  }

  /** A screen that flows on the network may still be missing here; it is then bound again. */
  handleStatistics({ remoteStreams }: TrtcStatistics): void {
    const session = this.darkRemoteScreen()
    if (!session || !this.host.isPrimaryRemoteView(session.userId)) return
    const stream = remoteStreams.find(
      ({ userId, streamType, frameRate, width, height }) =>
        userId === session.userId &&
        streamType === SdkStream.SCREEN &&
        Math.min(frameRate, width, height) > 0,
    )
    const now = performance.now()
    if (!stream || now - session.lastRecoverAt < recoveryIntervalMs) return
    session.lastRecoverAt = now
    const { width, height, frameRate } = stream
    const meta = { userId: session.userId, width, height, frameRate }
    logger.warn('TRTC 屏享链路已有帧但自定义渲染无首帧，重绑缓冲与回调', meta)
    this.resizeBuffer(session, width, height)
    this.addRemoteCallback(session)
  }

  /**
   * Binds at once, without the interval or the question to the host that hold back
   * handleStatistics. When the event brings no size, as with 0 × 0, the session's current one is
   * bound again.
   */
  handleFirstVideoFrame(userId: string, width: number, height: number): void {
    const session = this.darkRemoteScreen()
    if (session?.userId !== userId) return
    logger.info('TRTC 远端屏享首帧事件，重绑渲染缓冲', { userId, width, height })
    if (width > 0 && height > 0) this.resizeBuffer(session, width, height)
    else this.bindNativeBuffer(session, session.width, session.height)
    this.addRemoteCallback(session)
  }

  /**
   * Gives the remote screen that has had no usable picture yet. firstFrameLogged is therefore more
   * than a mark for the log: setting it ends the recovery.
   */
  private darkRemoteScreen(): FrameRenderSession | undefined {
    const session = this.sessions.get(SdkStream.SCREEN)
    return session?.local || session?.firstFrameLogged ? undefined : session
  }

  /** The SDK goes on as before, so a view moves between windows without a gap. */
  private transferPort(session: FrameRenderSession, port: MessagePortMain): void {
    const old = session.port
    // The session must point to the new port before the old one closes; otherwise the old port's
    // close handler would still count as current and end the session.
    session.moveTo(port)
    this.openPort(session)
    old.close()
    const { userId, streamType } = session
    logger.info('TRTC 屏享渲染端口已跨窗接管', { userId, streamType })
  }

  private openPort(session: FrameRenderSession): void {
    const { port, streamType } = session
    // Handlers stay on a port that has been handed over or cleaned up. Both comparisons are
    // needed: the session may be gone, or live on with another port.
    const isCurrent = () => this.sessions.get(streamType) === session && session.port === port
    port.on('message', ({ data }) => {
      if (isCurrent()) this.handlePortMessage(session, data)
    })
    port.on('close', () => {
      if (isCurrent()) this.cleanup(streamType)
    })
    // Messages are queued until the start, so the listeners come first and miss none.
    port.start()
    session.post({ type: 'ready' })
  }

  private handlePortMessage(session: FrameRenderSession, message: unknown): void {
    // Object turns null and undefined into an empty object, so these can be taken apart too; a
    // message of an unknown type is ignored.
    const { type, ...rest } = Object(message)
    if (type === 'frame-consumed') session.consume(rest.seq)
    else if (type === 'shared-init') session.takeSlots(rest)
    else if (type === 'stats') {
      const { userId, streamType } = session
      const fps = Math.round(atLeast0(rest.fps))
      const [width, height] = [toSide(rest.width), toSide(rest.height)]
      this.host.onRenderStats({ userId, streamType, fps, width, height })
    }
  }

  private bind(target: RenderTarget, port: MessagePortMain): FrameRenderSession {
    const cloud = this.host.ensureRenderCloud()
    this.host.validateAttach(target)
    const { userId, local, streamType } = target
    if (local && !(cloud.setLocalVideoBuffer && cloud.addLocalRenderCallback)) {
      throw new Error('当前 TRTC SDK 不支持本地屏享预览')
    }
    const canShowRemote =
      cloud.setRemoteVideoBuffer && cloud.addRemoteRenderCallback && cloud.startRemoteView
    if (!local && !canShowRemote) throw new Error('当前 TRTC SDK 不支持远端屏享渲染')

    const session = new FrameRenderSession(target, port)
    // Stored before the SDK is given anything: a frame that comes during these calls finds its
    // session, and if one of them throws, cleanup can release what was bound.
    this.sessions.set(streamType, session)
    if (!local) this.releaseRemoteSubscribe(userId, streamType)
    // The buffer is bound before the callback and the subscription, so the SDK has memory for the
    // first frame.
    this.bindNativeBuffer(session, session.width, session.height)
    if (local) cloud.addLocalRenderCallback?.(pixelFormat, this.onFrame)
    else {
      this.addRemoteCallback(session)
      cloud.startRemoteView?.(userId, streamType)
      logger.info('TRTC 屏享远端订阅已发起', { userId, streamType })
    }
    return session
  }

  private addRemoteCallback({ userId }: FrameRenderSession): void {
    this.host.getCloud()?.addRemoteRenderCallback?.(userId, pixelFormat, this.onFrame)
  }

  private bindNativeBuffer(
    session: FrameRenderSession,
    width: number,
    height: number,
    { bytes, id } = session.nativeBuffer,
  ): void {
    const cloud = this.host.getCloud()
    const binding = [bytes, session.streamType, width, height, pixelFormat, id] as const
    if (session.local) cloud?.setLocalVideoBuffer?.('', ...binding)
    else cloud?.setRemoteVideoBuffer?.(session.userId, ...binding)
  }

  /**
   * An arrow function in a field, so that `this` is still the pipeline when the SDK calls it, and
   * each registration passes the same function.
   */
  private readonly onFrame: RenderCallback = (frame) => {
    const session = this.sessions.get(frame[1] as SdkStreamType)
    if (session) this.handleFrame(session, frame)
  }

  private handleFrame(session: FrameRenderSession, frame: readonly unknown[]): void {
    const [sender, , frameWidth, frameHeight, timestamp, rotation, valid, bufferId] = frame
    const userId = String(sender ?? '').trim()
    const owners = session.local ? ['', this.host.selfUserId()] : [session.userId]
    if (!owners.includes(userId)) return
    const [width, height] = [toSide(frameWidth), toSide(frameHeight)]
    if (!session.callbackProbeLogged) {
      session.callbackProbeLogged = true
      const ids = { bufferId, boundBufferId: session.nativeBuffer.id }
      logger.info('TRTC 屏享渲染回调已触发', { userId, width, height, valid, ...ids })
    }
    if (!width || !height) return
    // A valid frame with another id was written into a buffer that has since been replaced, so its
    // pixels aren't in the present one. A frame that isn't valid is a request for a size and
    // passes here whatever its id.
    if (valid && bufferId !== session.nativeBuffer.id) return
    const bytes = frameBytes(width, height)
    // Without room for its picture the SDK writes none, and says which size it wants.
    if (!valid || bytes > session.nativeBuffer.bytes.length) {
      this.resizeBuffer(session, width, height)
      return
    }
    if (!session.firstFrameLogged) {
      session.firstFrameLogged = true
      const { transferMode } = session
      const meta = { userId, width, height, bytes, rotation, transferMode }
      logger.info('TRTC 屏享渲染首帧已送达', meta)
    }
    const timing = { timestamp: Number(timestamp), rotation: Number(rotation) }
    session.postFrame({ width, height, ...timing })
  }

  private resizeBuffer(session: FrameRenderSession, width: number, height: number): void {
    const size = frameBytes(width, height)
    if (size > maxFrameBytes) {
      session.post({ type: 'error', error: '屏享画面尺寸超出渲染缓冲范围' })
      this.cleanup(session.streamType)
      return
    }
    const old = session.nativeBuffer
    // A buffer of the same length stays, with its id, so frames already on their way still match.
    // A dark view bound again at 1920 × 1080, for example, keeps its 3110400 bytes.
    const next = size === old.bytes.length ? old : newNativeBuffer(size)
    this.bindNativeBuffer(session, width, height, next)
    // Not before: until now the SDK has written into the old bytes, so something had to hold them.
    Object.assign(session, { width, height, nativeBuffer: next })
    if (next !== old) {
      const meta = { userId: session.userId, width, height, from: old.bytes.length, to: size }
      logger.info('TRTC 屏享渲染缓冲已调整', meta)
    }
  }
}
