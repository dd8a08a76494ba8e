/*
 * Receives frames over a port, draws them one at a time and acknowledges each one taken, so the
 * sender can pace itself and reuse memory. While a drawing runs, only the newest frame waits.
 * Frames come either as bytes in the message or as the number of a slot in shared memory, and each
 * way has its own acknowledgement. Every two seconds the view reports its frame rate. `end` must
 * be called to stop the timer and release the port and the renderer.
 */
import type { ScreenShareRenderAttach } from '@/shared/ipc/TrtcIpc'
import { traceDiagnostic } from '@/shared/log/traceDiagnostic'
import {
  type FromFramePage,
  frameBytes,
  maxFrameBytes,
  type PortFrame,
  SharedFrameHeader,
  type ToFramePage,
} from '@/shared/trtc/framePort'
import { screenShareRenderDiag } from '@/shared/trtc/screenShareRenderDiag'
import { errorText } from '@/shared/utils/errorText'
import { createBridgeLogger } from './bridgeLogger'
import type { ScreenShareRenderer } from './screenShareRenderer'
import { createSharedFrameSlots } from './sharedFrameSlots'

const logger = createBridgeLogger('TRTC')

const statsIntervalMs = 2000
const cameraFrameBytes = frameBytes(640, 480)

/** One stream in one element of the page: draws a frame at a time, always the newest. */
export class ScreenShareRenderView {
  /** The desktop process has bound the stream. */
  isReady = false
  /**
   * Never goes back to false. It is checked again after each drawing, since the view may end
   * meanwhile.
   */
  private ended = false
  /**
   * Splits failures: before the first picture they end the view, afterwards they are only logged.
   */
  private hasDrawn = false
  private drawInFlight = false
  /**
   * Holds at most one frame; a newer one overwrites it, and the overwritten one is never
   * acknowledged.
   */
  private pendingFrame?: PortFrame
  /**
   * Counted since the last report, not since the start.
   */
  private drawnFrames = 0
  private lastFrameSize = { width: 0, height: 0 }
  private readonly renderDiag = screenShareRenderDiag()
  /**
   * Undefined where the page can't share memory; frames are then copied.
   */
  private readonly shared
  /**
   * Used for the diagnostics only. What decides how a frame is read is whether it names a slot.
   */
  private transferMode: 'pending' | 'copy' | 'shared'
  /**
   * Runs from construction on, so reports with a rate of 0 go out before the first frame.
   */
  private readonly statsTimer = setInterval(() => this.sendStats(), statsIntervalMs)

  /** `settle` hears of the first frame, and of every failure that ends the view, with its text. */
  constructor(
    private readonly stream: ScreenShareRenderAttach,
    private readonly drawing: ScreenShareRenderer,
    private readonly port: MessagePort,
    private readonly settle: (failure?: string) => void,
  ) {
    // Stream type 0 gets slots for 640 by 480; any other type gets the largest size.
    this.shared = createSharedFrameSlots(stream.streamType === 0 ? cameraFrameBytes : maxFrameBytes)
    this.transferMode = this.shared ? 'pending' : 'copy'
    const { userId, local, streamType } = stream
    const { rendererName } = drawing
    const sharedBuffers = Boolean(this.shared)
    const meta = { userId, local, streamType, rendererName, sharedBuffers }
    logger.info('[TRTC] 屏享渲染器已创建', meta)
    if (!sharedBuffers) logger.warn('[TRTC] SharedArrayBuffer 不可用，屏享将使用拷贝传帧')

    // Assigning `onmessage` also starts the port, so no call of `start` is needed.
    port.onmessage = ({ data }) => this.hear(data)
    port.onmessageerror = () => settle('屏享渲染通道异常')
  }

  end(): void {
    this.ended = true
    this.pendingFrame = undefined
    clearInterval(this.statsTimer)
    this.port.close()
    this.drawing.renderer.destroy()
  }

  private hear(message: ToFramePage): void {
    // A message that was already queued can still arrive after the end.
    if (this.ended) return
    if (message.type === 'ready') {
      this.isReady = true
      this.offerSlots()
    } else if (message.type === 'shared-ready') {
      // The desktop process has the last word on the way frames travel.
      this.transferMode = message.mode
      const { userId } = this.stream
      traceDiagnostic('TRTC', 'TRTC 屏享传帧模式', { userId, mode: message.mode })
    } else if (message.type === 'error') this.settle(message.error)
    else if (message.type === 'frame') this.take(message)
  }

  private send(message: FromFramePage): void {
    this.port.postMessage(message)
  }

  private offerSlots(): void {
    if (!this.shared) return
    try {
      this.send({ type: 'shared-init', ...this.shared.offer })
    } catch {
      // This road carries no shared memory.
      this.transferMode = 'copy'
    }
  }

  private sendStats(): void {
    // 57 frames drawn in the interval give 57 * 1000 / 2000 = 28.5 per second.
    this.send({
      type: 'stats',
      fps: (this.drawnFrames * 1000) / statsIntervalMs,
      ...this.lastFrameSize,
    })
    this.drawnFrames = 0
  }

  private take(frame: PortFrame): void {
    const size = frameBytes(frame.width, frame.height)
    // Written as a negation so that NaN is refused too. Bytes are checked only when the message
    // carries them: a picture of 2 by 2 needs 6, so one with 5 is dropped. A frame in a slot has
    // none to check.
    if (!(size > 0) || (frame.data && frame.data.length < size)) return
    if (this.drawInFlight || this.pendingFrame) this.renderDiag.noteBacklog()
    this.pendingFrame = frame
    this.drawNext()
  }

  /**
   * Takes the waiting frame and calls itself after each one, until none waits. Calls made during a
   * drawing return at once, as the running one will pick up what they left.
   */
  private async drawNext(): Promise<void> {
    const frame = this.pendingFrame
    if (this.ended || this.drawInFlight || !frame) return
    this.pendingFrame = undefined
    const data = this.pictureOf(frame)
    // A frame without readable bytes isn't drawn but is still acknowledged below, so the sender
    // doesn't wait for it.
    if (data) {
      this.drawInFlight = true
      // `draw` catches the renderer's errors itself, so the flag is cleared after a failed picture
      // as well.
      await this.draw(frame, data)
      this.drawInFlight = false
    }
    // Only after the drawing, because the renderer reads straight from the slot until then.
    this.ackFrameConsumed(frame)
    this.drawNext()
  }

  /** Where the frame's bytes are; a slot is marked, so that nobody writes into it meanwhile. */
  private pictureOf({ slot, data, width, height }: PortFrame): Uint8Array | undefined {
    const size = frameBytes(width, height)
    // The bytes may be longer than the picture; `subarray` cuts the view of them without copying.
    if (slot === undefined || !this.shared) return data?.subarray(0, size)
    Atomics.store(this.shared.header, SharedFrameHeader.DRAWING, slot)
    return this.shared.slots[slot]?.subarray(0, size)
  }

  private async draw(frame: PortFrame, data: Uint8Array): Promise<void> {
    const { width, height, timestamp } = frame
    const startedAt = performance.now()
    this.renderDiag.noteArrival(startedAt)
    try {
      // The frame counts quarter turns, the renderer wants degrees: 1 becomes 90.
      const rotation = frame.rotation * 90
      const picture = { data, width, height, timestamp, rotation, isNeedRotate: true }
      await this.drawing.renderer.draw(picture)
    } catch (error) {
      // An error after the end may come from the destroyed renderer and is nobody's concern.
      if (this.ended) return
      if (this.hasDrawn) logger.error('[TRTC] 屏享画面绘制失败', { error })
      else this.settle(errorText(error, '屏享画面绘制失败'))
      return
    }
    if (this.ended) return
    this.renderDiag.noteWork(performance.now() - startedAt)
    this.drawnFrames++
    this.lastFrameSize = { width, height }
    this.flushDiag(data.length)
    // Called before the flag is set, so success is told exactly once.
    if (!this.hasDrawn) this.settle()
    this.hasDrawn = true
  }

  private ackFrameConsumed({ seq, slot }: PortFrame): void {
    // The slot is given free before the frame counts as consumed, so whoever sees the new number
    // finds no slot marked as being drawn.
    if (this.shared) Atomics.store(this.shared.header, SharedFrameHeader.DRAWING, -1)
    if (slot === undefined) this.send({ type: 'frame-consumed', seq })
    else if (this.shared) Atomics.store(this.shared.header, SharedFrameHeader.CONSUMED, seq)
  }

  private flushDiag(bufferBytes: number): void {
    const report = this.renderDiag.flushIfDue()
    if (!report) return
    const { userId, local } = this.stream
    const { rendererName } = this.drawing
    const { transferMode, lastFrameSize } = this
    const view = { userId, local, rendererName, transferMode, ...lastFrameSize, bufferBytes }
    traceDiagnostic('TRTC', 'TRTC 屏享渲染诊断', { ...view, ...report })
  }
}
