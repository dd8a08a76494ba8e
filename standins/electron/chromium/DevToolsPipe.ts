import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'

export type Parameters = Record<string, unknown>

interface Waiting {
  resolve(result: unknown): void
  reject(error: Error): void
}

interface Message {
  id?: number
  result?: unknown
  error?: { message: string }
  method: string
  params: Parameters
  sessionId?: string
}

/** Speaks the DevTools protocol with Chromium; every message ends with a zero byte. */
export class DevToolsPipe extends EventEmitter<{
  event: [method: string, parameters: Parameters, session: string | undefined]
}> {
  /** Chromium has said something, so it's up. */
  isAlive = false

  private lastId = 0
  private readonly waiting = new Map<number, Waiting>()

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    super()
    // It breaks when Chromium ends, which is told by its process.
    output.on('error', () => undefined)
    let pieces: Buffer[] = []
    input.on('data', (data: Buffer) => {
      let start = 0
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
        pieces.push(data.subarray(start, end))
        const message = Buffer.concat(pieces).toString()
        pieces = []
        start = end + 1
        // By itself, so that a listener that throws costs none of the messages behind it.
        queueMicrotask(() => this.hear(JSON.parse(message)))
      }
      if (start < data.length) pieces.push(data.subarray(start))
    })
  }

  /** Commands go out in the order of the calls. Rejects when Chromium refuses the command. */
  send<Result>(method: string, parameters: Parameters, session?: string): Promise<Result> {
    const id = ++this.lastId
    const command = JSON.stringify({ id, method, params: parameters, sessionId: session })
    return new Promise((resolve, reject) => {
      this.waiting.set(id, { resolve: resolve as Waiting['resolve'], reject })
      this.output.write(`${command}\0`)
    })
  }

  private hear({ id, result, error, method, params, sessionId }: Message): void {
    this.isAlive = true
    if (id === undefined) {
      this.emit('event', method, params, sessionId)
      return
    }
    const waiting = this.waiting.get(id)
    this.waiting.delete(id)
    if (error) waiting?.reject(new Error(error.message))
    else waiting?.resolve(result)
  }
}
