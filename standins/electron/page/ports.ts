import { pack, unpack } from '../road/clone'
import { host, key, tell } from './socket'

let lastPort = 0

/** Joins a port of the page to one in the desktop process, which gets this number. */
export function carry(port: MessagePort): number {
  const number = ++lastPort
  port.addEventListener('message', ({ data }) => tell({ kind: 'portMessage', port: number, data }))
  port.addEventListener('close', () => tell({ kind: 'portClosed', port: number }))
  port.start()
  readStream(port, number)
    .catch(() => undefined)
    .finally(() => port.close())
  return number
}

async function readStream(port: MessagePort, number: number): Promise<void> {
  // Chromium opens six connections to one host at most, and every port holds one.
  const address = `http://port-${number}.${host}/port`
  const { body } = await fetch(address, { method: 'POST', body: pack({ key, port: number }) })
  const reader = body?.getReader({ mode: 'byob' })
  if (!reader) return
  for (;;) {
    const head = await readExactly(reader, 4)
    if (!head) return
    const message = await readExactly(reader, new DataView(head.buffer).getUint32(0, true))
    if (!message) return
    port.postMessage(unpack(message))
  }
}

async function readExactly(
  reader: ReadableStreamBYOBReader,
  length: number,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  let buffer = new ArrayBuffer(length)
  for (let filled = 0; filled < length; ) {
    const { value, done } = await reader.read(new Uint8Array(buffer, filled))
    if (done || !value) return undefined
    filled += value.byteLength
    buffer = value.buffer
  }
  return new Uint8Array(buffer)
}
