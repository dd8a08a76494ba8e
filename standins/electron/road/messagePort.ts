import { EventEmitter } from 'node:events'
import type { ServerResponse } from 'node:http'
import { pack } from './clone'

/**
 * The desktop end of a message port. Messages to the page go over one streamed answer, which
 * carries video frames several times faster than a socket does.
 */
export class MessagePortMain extends EventEmitter {
  private stream?: ServerResponse
  private readonly unsent: Uint8Array[] = []
  private readonly unheard: unknown[] = []
  private started = false
  private closed = false

  postMessage(data: unknown): void {
    if (this.closed) return
    const bytes = pack(data)
    if (this.stream) this.write(bytes)
    else this.unsent.push(bytes)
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
    if (this.started) this.emit('message', { data, ports: [] })
    else this.unheard.push(data)
  }

  openStream(stream: ServerResponse): void {
    this.stream = stream
    stream.once('close', () => this.close())
    for (const bytes of this.unsent.splice(0)) this.write(bytes)
    if (this.closed) stream.end()
  }

  private write(bytes: Uint8Array): void {
    const length = Buffer.alloc(4)
    length.writeUInt32LE(bytes.length)
    this.stream?.cork()
    this.stream?.write(length)
    this.stream?.write(bytes)
    this.stream?.uncork()
  }
}
