import { maxScreenSharePreset } from './screenShareQuality'

/** I420, for the SDK: a plane of brightness, then two of colour at a quarter of the size. */
export const pixelFormat = 1

export const frameBytes = (width: number, height: number): number => (width * height * 3) / 2

/** The largest picture that is sent. */
export const maxFrameBytes = frameBytes(maxScreenSharePreset.width, maxScreenSharePreset.height)

export interface PortFrame {
  seq: number
  width: number
  height: number
  timestamp: number
  /** Quarter turns. */
  rotation: number
  /** Where the picture lies in shared memory. */
  slot?: number
  /** The picture itself, when there is no shared memory for it. */
  data?: Uint8Array
}

export type ToFramePage =
  | { type: 'ready' }
  | { type: 'error'; error: string }
  | { type: 'shared-ready'; mode: 'shared' | 'copy' }
  | ({ type: 'frame' } & PortFrame)

export interface SharedSlotsOffer {
  slotBytes: number
  buffers: SharedArrayBuffer[]
  /** Holds a `SharedFrameHeader`. */
  header: SharedArrayBuffer
}

export type FromFramePage =
  | ({ type: 'shared-init' } & SharedSlotsOffer)
  | { type: 'frame-consumed'; seq: number }
  | { type: 'stats'; fps: number; width: number; height: number }

/**
 * The 32-bit integers by which both ends share the slots; only touched with atomic operations. They
 * hold the slot that the page draws (-1 for none) and the numbers of the last frame written and of
 * the last one consumed.
 */
export const SharedFrameHeader = { DRAWING: 0, WRITTEN: 1, CONSUMED: 2 } as const
export const sharedHeaderBytes = 12

export function resetSharedHeader(header: Int32Array): void {
  Atomics.store(header, SharedFrameHeader.DRAWING, -1)
  Atomics.store(header, SharedFrameHeader.WRITTEN, 0)
  Atomics.store(header, SharedFrameHeader.CONSUMED, 0)
}
