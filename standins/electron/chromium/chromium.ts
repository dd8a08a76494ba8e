import { type ChildProcess, spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Duplex } from 'node:stream'
import { findChromium } from '../../../scripts/chromium.mjs'
import { userDataFolder } from '../paths'
import { clientHost } from '../road/clientOrigin'
import { startLoopback } from '../road/loopback'
import { switchArguments } from './commandLine'

type Parameters = Record<string, unknown>

interface Waiting {
  resolve(result: unknown): void
  reject(error: Error): void
}

/** Without a display the windows are as alive as ever, only nobody sees them. */
export const hasDisplay =
  process.env.LUMORA_HEADLESS !== '1' &&
  (process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY))

/**
 * The one Chromium behind all windows, driven over a pipe: when the desktop process ends, however
 * it ends, the pipe breaks and Chromium closes itself.
 */
class Chromium extends EventEmitter<{
  event: [method: string, parameters: Parameters, session: string | undefined]
  gone: []
}> {
  private child?: ChildProcess
  private starting?: Promise<void>
  private closing = false
  private lastId = 0
  private readonly waiting = new Map<number, Waiting>()
  private lastWords = ''

  start(): Promise<void> {
    this.starting ??= this.launch()
    return this.starting
  }

  /** Commands go out in the order of the calls. Rejects when Chromium refuses the command. */
  send<Result = Parameters>(
    method: string,
    parameters: Parameters = {},
    session?: string,
  ): Promise<Result> {
    const id = ++this.lastId
    const command = JSON.stringify({ id, method, params: parameters, sessionId: session })
    return new Promise((resolve, reject) => {
      this.waiting.set(id, { resolve: resolve as Waiting['resolve'], reject })
      this.pipe(3).write(`${command}\0`)
    })
  }

  /** Ends Chromium, so that it writes down what its pages have stored. */
  async close(): Promise<void> {
    const child = this.child
    if (!child || this.closing) return
    this.closing = true
    if (child.exitCode !== null || child.signalCode !== null) return
    const exited = new Promise((resolve) => child.once('exit', resolve))
    const patience = setTimeout(() => child.kill('SIGKILL'), 3000)
    this.send('Browser.close').catch(() => undefined)
    await exited
    clearTimeout(patience)
  }

  /** Opens a further window of the running Chromium, one without tabs and address bar. */
  openAppWindow(url: string): void {
    spawn(program(), [profileArgument(), ...switchArguments(), `--app=${url}`], {
      stdio: 'ignore',
    })
  }

  /** Resolves to the id of the page that shows them. */
  async openDevTools(targetId: string): Promise<string> {
    return (await this.send<{ targetId: string }>('Target.openDevTools', { targetId })).targetId
  }

  closePage(targetId?: string): void {
    if (targetId) this.send('Target.closeTarget', { targetId }).catch(() => undefined)
  }

  private async launch(): Promise<void> {
    const port = await startLoopback()
    mkdirSync(userDataFolder(), { recursive: true })
    this.child = spawn(program(), [profileArgument(), ...launchArguments(port)], {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      // Ctrl+C in a terminal is for the desktop process, which has a quit to go through first.
      detached: process.platform !== 'win32',
    })
    this.child.once('error', (error) => giveUp(error.message))
    this.child.once('exit', () => this.onExit())
    this.child.stderr?.on('data', (data) => this.onStderr(String(data)))
    this.pipe(3).on('error', () => undefined)
    this.pipe(4).on('data', this.readPipe())
    process.once('exit', () => this.child?.kill('SIGKILL'))
    await this.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    })
  }

  private pipe(number: 3 | 4): Duplex {
    return this.child?.stdio[number] as Duplex
  }

  private onExit(): void {
    if (this.closing) return
    if (this.waiting.size > 0 && !this.listenerCount('event')) giveUp(this.lastWords)
    this.closing = true
    this.emit('gone')
  }

  private onStderr(text: string): void {
    this.lastWords = `${this.lastWords}${text}`.slice(-2000)
    const address = /DevTools listening on ws:\/\/([\d.:]+)/.exec(text)?.[1]
    const file = process.env.LUMORA_DEVTOOLS_FILE
    if (!address || !file) return
    // Whoever waits for the file must never read half of it.
    writeFileSync(`${file}.part`, `http://${address}`)
    renameSync(`${file}.part`, file)
  }

  /** Messages end with a zero byte and come in pieces of any size. */
  private readPipe(): (data: Buffer) => void {
    let pieces: Buffer[] = []
    return (data) => {
      let start = 0
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
        pieces.push(data.subarray(start, end))
        const message = JSON.parse(Buffer.concat(pieces).toString())
        pieces = []
        start = end + 1
        this.onMessage(message)
      }
      if (start < data.length) pieces.push(data.subarray(start))
    }
  }

  private onMessage(message: {
    id?: number
    result?: unknown
    error?: { message: string }
    method: string
    params: Parameters
    sessionId?: string
  }): void {
    if (message.id === undefined) {
      this.emit('event', message.method, message.params, message.sessionId)
      return
    }
    const waiting = this.waiting.get(message.id)
    this.waiting.delete(message.id)
    if (message.error) waiting?.reject(new Error(message.error.message))
    else waiting?.resolve(message.result)
  }
}

export const chromium = new Chromium()

function program(): string {
  return findChromium() ?? giveUp('No Chromium was found; name one in LUMORA_CHROMIUM.')
}

/** Ends the client with one sentence for whoever started it. */
function giveUp(sentence: string): never {
  console.error(sentence)
  process.exit(1)
}

const profileArgument = () => `--user-data-dir=${join(userDataFolder(), 'chromium')}`

function launchArguments(port: number): string[] {
  return [
    '--remote-debugging-pipe',
    '--no-startup-window',
    `--host-resolver-rules=MAP ${clientHost} 127.0.0.1:${port}, MAP *.${clientHost} 127.0.0.1:${port}`,
    // A new window stands small in a corner until it's told its place, or that it's hidden.
    ...(hasDisplay ? ['--window-size=1,1', '--window-position=9999,9999'] : ['--headless']),
    ...(hasDisplay || process.env.LUMORA_DEVTOOLS_FILE ? ['--remote-debugging-port=0'] : []),
    ...switchArguments(),
  ]
}
