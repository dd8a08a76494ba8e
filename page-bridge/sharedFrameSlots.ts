import {
  resetSharedHeader,
  type SharedSlotsOffer,
  sharedHeaderBytes,
} from '@/shared/trtc/framePort'

export interface SharedFrameSlots {
  offer: SharedSlotsOffer
  slots: Uint8Array[]
  header: Int32Array
}

/** Memory for the desktop process to write frames into; none when this page can't share any. */
export function createSharedFrameSlots(slotBytes: number): SharedFrameSlots | undefined {
  if (!globalThis.crossOriginIsolated) return undefined
  try {
    const buffers = [new SharedArrayBuffer(slotBytes), new SharedArrayBuffer(slotBytes)]
    const header = new Int32Array(new SharedArrayBuffer(sharedHeaderBytes))
    resetSharedHeader(header)
    return {
      offer: { slotBytes, buffers, header: header.buffer },
      slots: buffers.map((buffer) => new Uint8Array(buffer)),
      header,
    }
  } catch {
    return undefined
  }
}
