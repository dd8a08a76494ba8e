import { addExtension, Packr } from 'msgpackr'

const refusal = 'An object could not be cloned.'

// A structured clone takes files along; the framework's road doesn't.
addExtension({
  Class: Blob,
  type: 1,
  write() {
    throw new Error(refusal)
  },
})

const packr = new Packr({ structuredClone: true, copyBuffers: true })
const inPlace = new Packr({ structuredClone: true })

/** Payloads cross as structured clones; what can't be cloned is refused and never bent to fit. */
export function pack(value: unknown): Uint8Array<ArrayBuffer> {
  try {
    return packr.pack(structuredClone(value)) as unknown as Uint8Array<ArrayBuffer>
  } catch {
    throw new Error(refusal)
  }
}

/** Bytes inside come out as plain `Uint8Array`s of their own, on Node.js too. */
export function unpack<Value>(bytes: Uint8Array): Value {
  return packr.unpack(new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength))
}

/** For video frames: the bytes inside stay where they have arrived. */
export const unpackInPlace = (bytes: Uint8Array): unknown => inPlace.unpack(bytes)
