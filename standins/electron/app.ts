/*
 * Offers the part of Electron's `app` that carries the life of the desktop process, from the first
 * wait for readiness to its exit. A quit runs in steps: listeners may hold it at `before-quit`,
 * then the open windows are asked to close, and the last one to go reports back through
 * `windowClosed`, which leads to `will-quit` and the exit. A window that refuses calls
 * `keepRunning`, and the flags record how far start and quit have come.
 */
import { EventEmitter } from 'node:events'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type * as Electron from 'electron'
import packageJson from '@/package.json' with { type: 'json' }
import { chromium } from './chromium/chromium'
import { commandLine } from './chromium/commandLine'
import { holdInstanceLock } from './instanceLock'
import { getPath, setPath } from './paths'
import { startLoopback } from './road/loopback'
import { system } from './system'
import { openWindows } from './windows'

/** The folder that the client's resources lie in. */
const appFolder =
  ['..', '../..', '../../..']
    .map((up) => join(import.meta.dirname, up))
    .find((folder) => existsSync(join(folder, 'resources'))) ?? process.cwd()

type Offered = Pick<
  Electron.App,
  | 'exit'
  | 'getAppPath'
  | 'getName'
  | 'getPath'
  | 'getVersion'
  | 'isPackaged'
  | 'isReady'
  | 'quit'
  | 'requestSingleInstanceLock'
  | 'setAppUserModelId'
  | 'setPath'
  | 'whenReady'
>

class App extends EventEmitter implements Offered {
  readonly name = packageJson.productName
  readonly commandLine = commandLine

  private quitting = false
  private ended = false
  private whenStarted?: Promise<void>
  private started = false
  private lastSignal = 0

  get isPackaged(): boolean {
    return system.packaged
  }

  getName = () => this.name
  getVersion = () => packageJson.version
  getAppPath = () => appFolder
  getPath = getPath
  setPath = setPath

  setAppUserModelId(id: string): void {
    system.userModelId = id
  }

  requestSingleInstanceLock(): boolean {
    return holdInstanceLock((argv, folder) => this.emit('second-instance', {}, argv, folder, {}))
  }

  isReady(): boolean {
    return this.started
  }

  /** Starts nothing before somebody waits for it. */
  whenReady(): Promise<void> {
    // The promise is kept, so later callers share one start instead of running it again.
    this.whenStarted ??= this.begin()
    return this.whenStarted
  }

  private async begin(): Promise<void> {
    await startLoopback()
    // The client has given up already, for want of the lock.
    if (this.ended) return new Promise<never>(() => {})
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => this.onSignal())
    chromium.once('gone', () => this.quit())
    this.started = true
    this.emit('ready', {}, {})
  }

  /** The settings store's library sends every signal to the process once more. */
  private onSignal(): void {
    // An echo moves the time on as well: after signals at 0 and 400 ms, one at 800 ms still counts
    // as an echo.
    const isEcho = Date.now() - this.lastSignal < 500
    this.lastSignal = Date.now()
    if (!isEcho) this.quit()
  }

  override on(name: string, listener: (...args: unknown[]) => void): this {
    if (name === 'ready') this.whenReady()
    return super.on(name, listener)
  }

  quit(): void {
    if (this.quitting || this.ended) return
    if (!this.started) {
      this.exit(0)
    } else if (!this.prevented('before-quit')) {
      this.quitting = true
      // With no window left, nothing would call `windowClosed`, so the quit has to end here.
      if (openWindows.size === 0) this.end()
      // A copy is walked, as windows leave the set while they close.
      for (const window of [...openWindows]) window.close()
    }
  }

  /** Ends the process without asking anyone. */
  exit(code = 0): void {
    if (this.ended) return
    this.ended = true
    this.emit('quit', {}, code)
    // `finally` exits even when Chromium fails to close.
    chromium.close().finally(() => process.exit(code))
  }

  /** A window that refuses to close stops the quit. */
  keepRunning(): void {
    this.quitting = false
  }

  windowClosed(): void {
    if (openWindows.size > 0 || this.ended) return
    // During a quit the last window completes it; otherwise `emit` returns false when nobody
    // listens for `window-all-closed`, and the app quits by itself.
    if (this.quitting) this.end()
    else if (!this.emit('window-all-closed')) this.quit()
  }

  private end(): void {
    if (this.prevented('will-quit')) this.quitting = false
    else this.exit(0)
  }

  private prevented(name: 'before-quit' | 'will-quit'): boolean {
    // Listeners run within `emit`, so the answer is known when it returns; a later
    // `preventDefault` has no effect.
    let prevented = false
    this.emit(name, { preventDefault: () => (prevented = true) } satisfies Partial<Electron.Event>)
    return prevented
  }
}

export const app = new App()
