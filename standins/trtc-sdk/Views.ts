/*
 * Draws test pictures into the buffers that were bound and tells the render callback of each
 * picture's user about them. Buffers are kept per user and stream but callbacks per user alone, so
 * one callback gets the frames of all streams of its user. Without a buffer a picture is neither
 * drawn nor reported; without a callback it may still be drawn.
 */
import type { RenderCallback, VideoBufferBinding } from '@/main/trtc/sdk/contract'
import { type Picture, watchKey } from '../platform/realtime/protocol'
import type { Surroundings } from './surroundings'
import { drawTestPicture, frameBytes } from './testPicture'

/** Buffers that frames are drawn into; the own streams have an empty user id. */
export class Views {
  private readonly bindings = new Map<string, VideoBufferBinding>()
  private readonly callbacks = new Map<string, RenderCallback>()
  private readonly addedAgain = new Set<string>()

  bind(...binding: VideoBufferBinding): void {
    const [userId, , streamType, width, height] = binding
    const key = watchKey(userId, streamType)
    // A width or height of 0 unbinds the stream, and show then returns early for it.
    if (width > 0 && height > 0) this.bindings.set(key, binding)
    else this.bindings.delete(key)
  }

  listen(userId: string, callback: RenderCallback): void {
    // Checked before the set below, or a first callback would already count as added again.
    if (this.callbacks.has(userId)) this.addedAgain.add(userId)
    this.callbacks.set(userId, callback)
  }

  stopListening(userId: string): void {
    this.callbacks.delete(userId)
  }

  /** A frame that doesn't fit isn't drawn, but says which size it wants. */
  show(picture: Picture, { wantedBuffer, holdsFrames }: Surroundings): void {
    const { userId, streamType } = picture
    const binding = this.bindings.get(watchKey(userId, streamType))
    const isHeld = holdsFrames && userId !== '' && !this.addedAgain.has(userId)
    if (!binding || isHeld) return
    const [, buffer, , boundWidth, boundHeight, , bufferId] = binding
    const isUnwanted =
      wantedBuffer && (boundWidth !== wantedBuffer.width || boundHeight !== wantedBuffer.height)
    const fits = !isUnwanted && frameBytes(picture) <= buffer.length
    // If 640 x 360 is wanted and 1920 x 1080 is bound, the callback gets 640, 360 and false, so
    // that the listener can bind anew.
    const { width, height } = isUnwanted ? wantedBuffer : picture
    if (fits) drawTestPicture(buffer, picture)
    const frame = [userId, streamType, width, height, Date.now(), 0, fits, bufferId]
    this.callbacks.get(userId)?.(frame)
  }
}
