import type { MessagePortMain } from 'electron'
import { traceDiagnostic } from '@/shared/log/traceDiagnostic'
import {
  frameBytes,
  maxFrameBytes,
  type PortFrame,
  resetSharedHeader,
  SharedFrameHeader,
  type SharedSlotsOffer,
  sharedHeaderBytes,
  type ToFramePage,
} from '@/shared/trtc/framePort'
import { screenShareRenderDiag } from '@/shared/trtc/screenShareRenderDiag'
import { createMainLogger } from '../../utils/mainLogger'
import { SdkStream, type SdkStreamType } from '../sdk/contract'

export const renderLog = 'TRTC屏享渲染'
const logger = createMainLogger(renderLog)

/** What a page asks to see: whose stream, and which of the two. */
export interface RenderTarget {
  userId: string
  local: boolean
  streamType: SdkStreamType
}

export type Picture = Pick<PortFrame, 'width' | 'height' | 'timestamp' | 'rotation'>

/** Pictures of nearly 3840 x 2160 come 30 times a second at most. */
const nearly4k = 0.9 * 3840 * 2160
const nearly4kIntervalMs = 1000 / 30

const firstSize = {
  [SdkStream.SCREEN]: { width: 3840, height: 2160 },
  [SdkStream.CAMERA]: { width: 640, height: 480 },
}

/** The SDK repeats the id with each frame, which tells frames for an older buffer apart. */
export const newNativeBuffer = (size: number) => ({
  bytes: new Uint8Array(size),
  id: 1 + Math.floor(Math.random() * 2_000_000_000),
})

interface SharedSlots {
  slots: Uint8Array[]
  header: Int32Array
}

/** One stream on its way to one page: the buffer that the SDK fills, and what the page has seen. */
export class FrameRenderSession implements RenderTarget {
  readonly userId: string
  readonly local: boolean
  readonly streamType: SdkStreamType

  width: number
  height: number
  nativeBuffer: ReturnType<typeof newNativeBuffer>
  callbackProbeLogged = false
  firstFrameLogged = false
  lastRecoverAt = -Infinity

  private frameSeq = 0
  private lastConsumedSeq = 0
  private lastFramePostedAt = -Infinity
  private shared?: SharedSlots
  private lastWriteSlot = 0
  /** Holds a picture that is smaller than the buffer: a port sends all that lies behind a view. */
  private exactBuffer = new Uint8Array()
  private readonly renderDiag = screenShareRenderDiag()

  constructor(
    { userId, local, streamType }: RenderTarget,
    public port: MessagePortMain,
  ) {
    this.userId = userId
    this.local = local
    this.streamType = streamType
    const { width, height } = firstSize[streamType]
    this.width = width
    this.height = height
    this.nativeBuffer = newNativeBuffer(frameBytes(width, height))
  }

  get transferMode(): 'shared' | 'copy' {
    return this.shared ? 'shared' : 'copy'
  }

  post(message: ToFramePage): void {
    this.port.postMessage(message)
  }

  /** Another page shows the stream from now on, beginning with the next frame. */
  moveTo(port: MessagePortMain): void {
    this.port = port
    this.shared = undefined
    this.lastConsumedSeq = this.frameSeq
  }

  /** Sends what lies in the buffer, unless the page is still busy with the frame before. */
  postFrame(picture: Picture): void {
    const now = performance.now()
    if (this.shouldDropFrame(picture, now)) return
    this.renderDiag.noteArrival(now)
    const seq = ++this.frameSeq
    const bytes = this.nativeBuffer.bytes.subarray(0, frameBytes(picture.width, picture.height))
    const slot = this.writeSlot(bytes)
    const place = slot === undefined ? { data: this.toExactBuffer(bytes) } : { slot }
    this.post({ type: 'frame', ...place, seq, ...picture })
    this.renderDiag.noteWork(performance.now() - now)
    this.flushDiag(picture)
  }

  consume(seq: unknown): void {
    if (Number.isSafeInteger(seq) && (seq as number) > this.lastConsumedSeq) {
      this.lastConsumedSeq = Math.min(seq as number, this.frameSeq)
    }
  }

  /** The page offers memory that both ends see. */
  takeSlots(offer: Partial<SharedSlotsOffer>): void {
    this.shared = readOffer(offer)
    this.post({ type: 'shared-ready', mode: this.transferMode })
    const { userId, local } = this
    const { slotBytes, buffers } = offer
    if (this.shared) {
      const slots = this.shared.slots.length
      logger.info('TRTC 屏享共享缓冲已启用', { userId, local, slotBytes, slots })
    } else {
      const bufferCount = Array.isArray(buffers) ? buffers.length : 0
      const meta = { userId, slotBytes, bufferCount }
      logger.warn('TRTC 屏享共享缓冲无效，回退到结构化克隆', meta)
    }
  }

  private shouldDropFrame({ width, height }: Picture, now: number): boolean {
    if (this.isFrameInFlight()) return true
    const isSoon = now - this.lastFramePostedAt < nearly4kIntervalMs
    if (isSoon && width * height >= nearly4k) return true
    this.lastFramePostedAt = now
    return false
  }

  private isFrameInFlight(): boolean {
    if (!this.shared) return this.frameSeq > this.lastConsumedSeq
    const { header } = this.shared
    const written = Atomics.load(header, SharedFrameHeader.WRITTEN)
    return written > Atomics.load(header, SharedFrameHeader.CONSUMED)
  }

  /** The slot that has taken the picture. One that is too small ends the sharing for good. */
  private writeSlot(picture: Uint8Array): number | undefined {
    if (!this.shared) return undefined
    const { slots, header } = this.shared
    const place = nextFrameSlot(header, slots.length, this.lastWriteSlot)
    const slot = slots[place]
    if (!slot || slot.length < picture.length) {
      this.shared = undefined
      const meta = { slot: place, slotBytes: slot?.length, frameBytes: picture.length }
      logger.warn('TRTC 屏享共享槽不足，回退到结构化克隆', meta)
      return undefined
    }
    slot.set(picture)
    this.lastWriteSlot = place
    Atomics.store(header, SharedFrameHeader.WRITTEN, this.frameSeq)
    return place
  }

  private toExactBuffer(picture: Uint8Array): Uint8Array {
    if (picture.length === this.nativeBuffer.bytes.length) return this.nativeBuffer.bytes
    const { length } = picture
    if (length !== this.exactBuffer.length) this.exactBuffer = new Uint8Array(length)
    this.exactBuffer.set(picture)
    return this.exactBuffer
  }

  private flushDiag({ width, height }: Picture): void {
    const report = this.renderDiag.flushIfDue()
    if (!report) return
    const { userId, local, transferMode } = this
    const bufferBytes = this.nativeBuffer.bytes.length
    const meta = { userId, local, transferMode, width, height, bufferBytes, ...report }
    traceDiagnostic(renderLog, 'TRTC 屏享主进程传帧诊断', meta)
  }
}

function readOffer({
  slotBytes = 0,
  buffers,
  header,
}: Partial<SharedSlotsOffer>): SharedSlots | undefined {
  const isShared = (block: unknown) => block instanceof SharedArrayBuffer
  if (!Array.isArray(buffers) || buffers.length < 2 || !buffers.every(isShared)) return undefined
  if (!(header instanceof SharedArrayBuffer) || header.byteLength < sharedHeaderBytes) {
    return undefined
  }
  if (!(slotBytes > 0 && slotBytes <= maxFrameBytes)) return undefined
  const fields = new Int32Array(header)
  resetSharedHeader(fields)
  return { slots: buffers.map((block) => new Uint8Array(block)), header: fields }
}

/** The slot after the last one written, or the one after that while the page draws the first. */
function nextFrameSlot(header: Int32Array, slotCount: number, lastWriteSlot: number): number {
  const next = (lastWriteSlot + 1) % slotCount
  const isDrawn = Atomics.load(header, SharedFrameHeader.DRAWING) === next
  return isDrawn ? (next + 1) % slotCount : next
}
