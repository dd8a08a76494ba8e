import { pack, unpackInPlace } from '../road/clone'
import { host, key, tell } from './socket'

// Chromium doesn't tell a port when its partner is closed, as the framework does.
const partners = new WeakMap<MessagePort, MessagePort>()
const PlainChannel = MessageChannel
globalThis.MessageChannel = class extends PlainChannel {
  constructor() {
    super()
    partners.set(this.port1, this.port2)
    partners.set(this.port2, this.port1)
  }
}

let lastPort = 0

/** Joins a port of the page to one in the desktop process, which gets this number. */
export function carry(port: MessagePort): number {
  const number = ++lastPort
  port.addEventListener('message', ({ data }) => tell({ kind: 'portMessage', port: number, data }))
  port.start()
  const partner = partners.get(port)
  if (partner) {
    partner.close = () => {
      tell({ kind: 'portClosed', port: number })
      port.close()
    }
  }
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
    port.postMessage(unpackInPlace(message), [message.buffer])
  }
}

async function readExactly(
  reader: ReadableStreamBYOBReader,
  length: number,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const { value, done } = await reader.read(new Uint8Array(length), { min: length })
  return done ? undefined : value
}
