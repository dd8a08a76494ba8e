import { pack } from '../road/clone'
import { type Parcel, ParcelReader } from '../road/parcel'
import { host, key, tell } from './socket'

/** Tells what comes from the desktop process from messages within the page. */
const mark = Math.random()

interface FromRoad {
  mark: number
  /** The port's last message brings none. */
  parcel?: Parcel
}

// Chromium doesn't tell a port when its partner in the same page is closed, as the framework does.
const partners = new WeakMap<MessagePort, MessagePort>()
const readers = new WeakMap<MessagePort, ParcelReader>()
const PlainChannel = MessageChannel
globalThis.MessageChannel = class extends PlainChannel {
  constructor() {
    super()
    partners.set(this.port1, this.port2)
    partners.set(this.port2, this.port1)
    // Before any listener of the page, which then finds the message as it was sent.
    for (const port of [this.port1, this.port2]) openParcels(port)
  }
}

function openParcels(port: MessagePort): void {
  const reader = new ParcelReader()
  readers.set(port, reader)
  port.addEventListener('message', (event: MessageEvent<FromRoad>) => {
    if (event.data?.mark !== mark) return
    const { parcel } = event.data
    if (parcel) Object.defineProperty(event, 'data', { value: reader.read(parcel) })
    else {
      event.stopImmediatePropagation()
      port.dispatchEvent(new Event('close'))
    }
  })
}

let lastPort = 0

/** Joins a port of the page to one in the desktop process, which gets this number. */
export function carry(port: MessagePort): number {
  const number = ++lastPort
  const partner = partners.get(port)
  const reader = partner && readers.get(partner)
  port.addEventListener('message', ({ data }) => {
    // Whoever gets frames answers when he has done with one.
    if (reader) reader.isFrameHeld = false
    tell({ kind: 'portMessage', port: number, data })
  })
  port.start()
  if (partner) {
    partner.close = () => {
      tell({ kind: 'portClosed', port: number })
      port.close()
    }
  }
  readStream(port, number)
    .catch(() => undefined)
    .finally(() => {
      port.postMessage({ mark } satisfies FromRoad)
      port.close()
    })
  return number
}

async function readStream(port: MessagePort, number: number): Promise<void> {
  // Chromium opens six connections to one host at most, and every port holds one.
  const address = `http://port-${number}.${host}/port`
  const { body } = await fetch(address, { method: 'POST', body: pack({ key, port: number }) })
  const reader = body?.getReader({ mode: 'byob' })
  if (!reader) return
  for (;;) {
    const sizes = await readExactly(reader, 8)
    if (!sizes) return
    const [headSize = 0, size = 0] = new Uint32Array(sizes.buffer)
    const head = await readExactly(reader, headSize)
    const bytes = await readExactly(reader, size)
    if (!head || !bytes) return
    const parcel = { head, bytes }
    port.postMessage({ mark, parcel } satisfies FromRoad, [head.buffer, bytes.buffer])
  }
}

async function readExactly(
  reader: ReadableStreamBYOBReader,
  length: number,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  if (length === 0) return new Uint8Array()
  const { value, done } = await reader.read(new Uint8Array(length), { min: length })
  return done ? undefined : value
}
