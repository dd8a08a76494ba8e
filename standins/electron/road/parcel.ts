import { pack, unpack } from './clone'

/** A message on its way to a page, with what is sent of a video frame beside it. */
export interface Parcel {
  head: Uint8Array
  bytes: Uint8Array
}

interface Head {
  message: unknown
  frame?: { field: string; length: number; changedBlocks: number[] }
}

const blockSize = 16384
const nothing = new Uint8Array()

/** The field that holds a video frame, or something as large, when the message is a plain record. */
function frameIn(message: unknown): [field: string, bytes: Uint8Array] | undefined {
  if (Object.getPrototypeOf(Object(message)) !== Object.prototype) return undefined
  return Object.entries((message ?? {}) as object).find(
    ([, value]) => value instanceof Uint8Array && value.length > 4 * blockSize,
  )
}

const blockAt = (bytes: Uint8Array, number: number) =>
  bytes.subarray(number * blockSize, (number + 1) * blockSize)

/** Both ends remember the last frame; one of another length follows on a black one. */
abstract class LastFrame {
  private bytes: Uint8Array = nothing

  protected lastOf(length: number): Uint8Array {
    return this.bytes.length === length ? this.bytes : new Uint8Array(length)
  }

  protected remember(last: Uint8Array, changedBlocks: number[], blocks: Uint8Array): void {
    this.bytes = last
    let from = 0
    for (const number of changedBlocks) {
      const block = blockAt(last, number)
      block.set(blocks.subarray(from, from + block.length))
      from += block.length
    }
  }
}

/** Packs the messages of one port: of a frame only what the frame before it didn't have. */
export class ParcelPacker extends LastFrame {
  pack(message: unknown): Parcel {
    const found = frameIn(message)
    if (!found) return { head: pack({ message } satisfies Head), bytes: nothing }
    const [field, frame] = found
    const { length } = frame
    const last = this.lastOf(length)
    const changedBlocks = Array.from(
      { length: Math.ceil(length / blockSize) },
      (_, at) => at,
    ).filter((at) => Buffer.compare(blockAt(last, at), blockAt(frame, at)) !== 0)
    const rest = { ...(message as object), [field]: undefined }
    const head = pack({ message: rest, frame: { field, length, changedBlocks } } satisfies Head)
    const bytes = Buffer.concat(changedBlocks.map((at) => blockAt(frame, at)))
    // Not before: a message that is refused never leaves.
    this.remember(last, changedBlocks, bytes)
    return { head, bytes }
  }
}

/** The other end of a port's packer. */
export class ParcelReader extends LastFrame {
  /**
   * Somebody may still look at the last frame. Otherwise its memory takes the next one: new memory
   * for each frame costs more than all the rest of its way.
   */
  isFrameHeld = false

  read({ head, bytes }: Parcel): unknown {
    const { message, frame } = unpack<Head>(head)
    if (!frame) return message
    const last = this.lastOf(frame.length)
    const next = this.isFrameHeld ? last.slice() : last
    this.remember(next, frame.changedBlocks, bytes)
    this.isFrameHeld = true
    return Object.assign(message as object, { [frame.field]: next })
  }
}
