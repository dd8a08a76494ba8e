import { addExtension, Packr } from 'msgpackr'

const refusal = 'An object could not be cloned.'

// A structured clone takes files and shared memory along; this road doesn't. Pages have no shared
// memory at all, since they aren't isolated from one another.
for (const [at, Class] of [Blob, globalThis.SharedArrayBuffer].entries()) {
  if (!Class) continue
  const write = () => {
    throw new Error(refusal)
  }
  addExtension({ Class, type: at + 1, write })
}

const packr = new Packr({ structuredClone: true, copyBuffers: true })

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
