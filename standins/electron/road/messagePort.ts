import { EventEmitter } from 'node:events'
import type { ServerResponse } from 'node:http'
import { type Parcel, ParcelPacker } from './parcel'

/**
 * The desktop end of a message port. Messages to the page go over one streamed answer, which
 * carries video frames several times faster than a socket does.
 */
export class MessagePortMain extends EventEmitter {
  closed = false

  private stream?: ServerResponse
  private readonly packer = new ParcelPacker()
  private readonly unsent: Parcel[] = []
  private readonly unheard: unknown[] = []
  private started = false

  postMessage(data: unknown): void {
    if (this.closed) return
    const parcel = this.packer.pack(data)
    if (this.stream) this.write(parcel)
    else this.unsent.push(parcel)
  }

  /** Messages wait until the port is started. */
  start(): void {
    this.started = true
    for (const data of this.unheard.splice(0)) this.hear(data)
  }

  close(): void {
    if (this.closed) return
    this.closed = true
    this.stream?.end()
    this.emit('close')
  }

  hear(data: unknown): void {
    if (this.closed) return
    if (this.started) this.emit('message', { data, ports: [] })
    else this.unheard.push(data)
  }

  openStream(stream: ServerResponse): void {
    this.stream = stream
    stream.once('close', () => this.close())
    for (const parcel of this.unsent.splice(0)) this.write(parcel)
    if (this.closed) stream.end()
  }

  private write({ head, bytes }: Parcel): void {
    const sizes = Buffer.from(Uint32Array.of(head.length, bytes.length).buffer)
    this.stream?.cork()
    for (const part of [sizes, head, bytes]) this.stream?.write(part)
    this.stream?.uncork()
  }
}
