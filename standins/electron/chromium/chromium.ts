import { type ChildProcess, spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Duplex } from 'node:stream'
import { findChromium } from '@/scripts/chromium.mjs'
import { userDataFolder } from '../paths'
import { clientHost, clientOrigin } from '../road/clientOrigin'
import { startLoopback } from '../road/loopback'
import { realPlatform } from '../system'
import { switchArguments } from './commandLine'
import { DevToolsPipe, type Parameters } from './DevToolsPipe'

/** Without a display the windows are as alive as ever, only nobody sees them. */
export const hasDisplay =
  process.env.LUMORA_HEADLESS !== '1' &&
  (realPlatform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY))

/**
 * The one Chromium behind all windows, driven over a pipe: when the desktop process ends, however
 * it ends, the pipe breaks and Chromium closes itself.
 */
class Chromium extends EventEmitter<{
  event: [method: string, parameters: Parameters, session: string | undefined]
  gone: []
}> {
  private child?: ChildProcess
  private starting?: Promise<DevToolsPipe>
  private closing = false
  private lastWords = ''

  start(): Promise<DevToolsPipe> {
    this.starting ??= this.launch()
    return this.starting
  }

  async send<Result = Parameters>(
    method: string,
    parameters: Parameters = {},
    session?: string,
  ): Promise<Result> {
    return (await this.start()).send(method, parameters, session)
  }

  /** Ends Chromium, so that it writes down what its pages have stored. */
  async close(): Promise<void> {
    const child = this.child
    if (!child || this.closing) return
    this.closing = true
    const exited = new Promise((resolve) => child.once('exit', resolve))
    const patience = setTimeout(() => child.kill('SIGKILL'), 3000)
    this.send('Browser.close').catch(() => undefined)
    await exited
    clearTimeout(patience)
  }

  /** Opens a window without tabs and address bar, which takes a further start of the program. */
  async openAppWindow(url: string): Promise<void> {
    // Before Chromium answers, the further start would become a Chromium of its own.
    await this.send('Browser.getVersion')
    const words = [profileArgument(), pipeArgument, ...switchArguments(), `--app=${url}`]
    spawn(program(), words, { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] })
  }

  closePage(targetId?: string): void {
    if (targetId) this.send('Target.closeTarget', { targetId }).catch(() => undefined)
  }

  private async launch(): Promise<DevToolsPipe> {
    const port = await startLoopback()
    prepareProfile()
    const child = spawn(program(), [profileArgument(), ...launchArguments(port)], {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      // Ctrl+C in a terminal is for the desktop process, which has a quit to go through first.
      detached: realPlatform !== 'win32',
    })
    this.child = child
    process.once('exit', () => child.kill('SIGKILL'))

    const pipe = new DevToolsPipe(child.stdio[3] as Duplex, child.stdio[4] as Duplex)
    pipe.on('event', (...event) => this.emit('event', ...event))
    child.stderr?.on('data', (data) => this.onWords(String(data)))
    child.once('error', ({ message }) => giveUp(`Chromium did not start: ${message}`))
    child.once('exit', () => this.onExit(pipe.isAlive))

    const page = { filter: [{ type: 'page' }], waitForDebuggerOnStart: true, flatten: true }
    pipe.send('Target.setAutoAttach', { autoAttach: true, ...page }).catch(() => undefined)
    const granted = { origin: clientOrigin, permissions }
    pipe.send('Browser.grantPermissions', granted).catch(() => undefined)
    return pipe
  }

  private onExit(wasAlive: boolean): void {
    if (this.closing) return
    this.closing = true
    if (wasAlive) this.emit('gone')
    else giveUp(`Chromium did not start: ${lastLine(this.lastWords) || 'it ended at once'}`)
  }

  private onWords(text: string): void {
    this.lastWords = `${this.lastWords}${text}`.slice(-2000)
    const address = /DevTools listening on ws:\/\/([\d.:]+)/.exec(text)?.[1]
    const file = process.env.LUMORA_DEVTOOLS_FILE
    if (!address || !file) return
    // Whoever waits for the file must never read half of it.
    writeFileSync(`${file}.part`, `http://${address}`)
    renameSync(`${file}.part`, file)
  }
}

export const chromium = new Chromium()

function program(): string {
  return findChromium() ?? giveUp('No Chromium was found. Name one in LUMORA_CHROMIUM.')
}

const lastLine = (text: string) => text.trim().split('\n').at(-1)

/** Ends the client with one sentence for whoever started it. */
function giveUp(sentence: string): never {
  console.error(sentence)
  process.exit(1)
}

/** What the client's own pages may do without asking. */
const permissions = [
  'audioCapture',
  'clipboardReadWrite',
  'clipboardSanitizedWrite',
  'notifications',
  'speakerSelection',
  'videoCapture',
]

const pipeArgument = '--remote-debugging-pipe'
const profileFolder = () => join(userDataFolder(), 'chromium')
const profileArgument = () => `--user-data-dir=${profileFolder()}`

/** No switch keeps Chromium from offering to translate the sign-in window. */
function prepareProfile(): void {
  const folder = join(profileFolder(), 'Default')
  const preferences = join(folder, 'Preferences')
  if (existsSync(preferences)) return
  mkdirSync(folder, { recursive: true })
  writeFileSync(preferences, JSON.stringify({ translate: { enabled: false } }))
}

const displayArguments = [
  // A new window stands small in a corner until it's told its place, or that it's hidden.
  '--window-size=1,1',
  '--window-position=9999,9999',
]

/** Microphone and camera are Chromium's test devices. */
const headlessArguments = [
  '--headless',
  '--use-fake-ui-for-media-stream',
  '--use-fake-device-for-media-stream',
]

function launchArguments(port: number): string[] {
  return [
    pipeArgument,
    '--no-startup-window',
    `--host-resolver-rules=MAP ${clientHost} 127.0.0.1:${port}, MAP *.${clientHost} 127.0.0.1:${port}`,
    ...(hasDisplay ? displayArguments : headlessArguments),
    ...(process.env.LUMORA_DEVTOOLS_FILE ? ['--remote-debugging-port=0'] : []),
    ...switchArguments(),
  ]
}
