/*
 * Plays Electron for code under test: windows keep their state in plain fields, channels are kept
 * in maps, and much of the rest is spies with harmless answers. Code under test registers its
 * channels through `ipcMain`; a test then calls them with `callFrom` or `sendFrom`, which make up
 * the event from a window. What goes back to a page is recorded by the `send` spy of its contents
 * and read with `received`. Windows, channels, shown notifications and spies belong to the module,
 * so they last from one test to the next unless a test clears them.
 */
import { EventEmitter } from 'node:events'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserWindow as RealWindow } from 'electron'
import { vi } from 'vitest'

/**
 * The framework for tests of single modules: windows that only keep their state, and channels that
 * a test calls itself. `vi.mock('electron', () => import('.../fakeElectron'))`
 */
let lastFrame = 0

class FakeContents extends EventEmitter {
  loading = false
  url = ''
  readonly mainFrame = { frameTreeNodeId: ++lastFrame, origin: 'file://' }
  readonly send = vi.fn<(channel: string, payload?: unknown) => void>()
  readonly reload = vi.fn()
  readonly stop = vi.fn()
  readonly openDevTools = vi.fn()
  readonly closeDevTools = vi.fn()
  readonly setWindowOpenHandler = vi.fn()
  constructor(private readonly window: FakeWindow) {
    super()
  }
  /**
   * Contents have no end of their own: they count as destroyed as soon as their window does.
   */
  isDestroyed = () => this.window.isDestroyed()
  isLoading = () => this.loading
  isDevToolsOpened = () => false
  getURL = () => this.url
}

interface Options {
  x?: number
  y?: number
  width?: number
  height?: number
  show?: boolean
}

export class FakeWindow extends EventEmitter {
  static all: FakeWindow[] = []
  /**
   * Looks the list up at each call, since `destroy` puts a new array in its place.
   */
  static getAllWindows = () => FakeWindow.all
  static getFocusedWindow = () => FakeWindow.all.find((window) => window.focused) ?? null
  static fromWebContents = (contents: FakeContents) =>
    FakeWindow.all.find((window) => window.webContents === contents) ?? null

  /**
   * Fields are set before the constructor's body runs, so the contents exist when they are
   * announced there.
   */
  readonly webContents = new FakeContents(this)
  destroyed = false
  visible = false
  minimized = false
  maximized = false
  focused = false
  bounds: { x: number; y: number; width: number; height: number }
  readonly flashFrame = vi.fn()
  readonly moveTop = vi.fn()
  /**
   * Neither this nor `show` touches `focused`; a window gains that through `focus`.
   */
  readonly showInactive = vi.fn(() => {
    this.visible = true
  })
  /**
   * Takes part of the bounds too: `{ width: 300 }` on a default window leaves x and y at 0 and the
   * height at 600.
   */
  readonly setBounds = vi.fn((bounds: Partial<FakeWindow['bounds']>) => {
    Object.assign(this.bounds, bounds)
  })
  readonly removeMenu = vi.fn()
  readonly setMenuBarVisibility = vi.fn()
  readonly setAlwaysOnTop = vi.fn()
  readonly setVisibleOnAllWorkspaces = vi.fn()
  readonly setIgnoreMouseEvents = vi.fn()

  /**
   * A window starts out invisible, whatever `show` asks for; the options are kept for a test to
   * look at.
   */
  constructor(readonly options: Options = {}) {
    super()
    const { x = 0, y = 0, width = 800, height = 600 } = options
    this.bounds = { x, y, width, height }
    FakeWindow.all.push(this)
    // `app` is declared further down, which works because windows are made only after the module
    // has run through.
    app.emit('web-contents-created', {}, this.webContents)
  }

  /**
   * Notes the address and nothing more: `loading` stays as it is and no load event is emitted, so
   * a test does both itself.
   */
  async loadURL(url: string): Promise<void> {
    this.webContents.url = url
  }
  loadFile(path: string, { hash = '' } = {}): Promise<void> {
    return this.loadURL(`file://${path}#${hash}`)
  }
  show() {
    this.visible = true
  }
  hide() {
    this.visible = false
  }
  focus() {
    // Takes the focus from the other windows, so that `getFocusedWindow` has one answer. No focus
    // or blur event is emitted.
    for (const window of FakeWindow.all) window.focused = window === this
  }
  restore() {
    this.minimized = false
  }
  minimize() {
    this.minimized = true
    this.focused = false
  }
  maximize() {
    this.maximized = true
  }
  unmaximize() {
    this.maximized = false
  }
  close() {
    const event = { defaultPrevented: false, preventDefault: () => (event.defaultPrevented = true) }
    // Listeners run within `emit`, so the next line already knows whether one of them called
    // `preventDefault` to keep the window.
    this.emit('close', event)
    if (event.defaultPrevented) return
    this.destroy()
  }
  destroy() {
    // A second call does nothing, so 'closed' is emitted once. Unlike `close`, this asks no
    // listener first.
    if (this.destroyed) return
    this.destroyed = true
    // Makes a new array, so a loop over `getAllWindows()` may destroy windows without skipping
    // any. By the time 'closed' is heard, the window is already off the list.
    FakeWindow.all = FakeWindow.all.filter((window) => window !== this)
    this.emit('closed')
  }
  isDestroyed = () => this.destroyed
  isVisible = () => this.visible
  isMinimized = () => this.minimized
  isMaximized = () => this.maximized
  isMaximizable = () => true
  isFocused = () => this.focused
  /**
   * A copy, so that a caller who changes it doesn't move the window.
   */
  getBounds = () => ({ ...this.bounds })
}

export const BrowserWindow = FakeWindow

/** The fake behind a window that the code under test holds. */
export const fake = (window: RealWindow | FakeWindow | null): FakeWindow => {
  // Fails here with a clear message instead of at some later property of null.
  if (!window) throw new Error('there is no such window')
  return window as unknown as FakeWindow
}

/** What a window's page was sent on one channel. */
export const received = (
  window: RealWindow | FakeWindow | null,
  { name }: { name: string },
): unknown[] =>
  fake(window)
    .webContents.send.mock.calls.filter(([channel]) => channel === name)
    .map(([, payload]) => payload)

/**
 * One folder for each time the module is loaded, shared by the tests that use it.
 */
const userData = mkdtempSync(join(tmpdir(), 'lumora-test-'))

export const app = Object.assign(new EventEmitter(), {
  isPackaged: true,
  quit: vi.fn(),
  // The kind of folder asked for is ignored: each one is the same temporary folder.
  getPath: () => userData,
  getAppPath: () => userData,
  getVersion: () => '1.0.0',
  getName: () => 'client',
})

type Listener = (event: unknown, payload?: unknown) => unknown

/** Channels by name, as the desktop process serves them. */
export const handlers = new Map<string, Listener>()
/**
 * Kept apart from `handlers`, so one name may be both served and heard.
 */
export const listeners = new Map<string, Listener>()

export const ipcMain = {
  handle(name: string, handler: Listener) {
    // A name can be taken once. A test that installs the same channels again has to clear the maps
    // first.
    if (handlers.has(name)) throw new Error(`${name} is served twice`)
    handlers.set(name, handler)
  },
  on(name: string, listener: Listener) {
    if (listeners.has(name)) throw new Error(`${name} is heard twice`)
    listeners.set(name, listener)
  },
}

/** Calls a request channel as the page of this window does. */
export async function callFrom(
  window: RealWindow | FakeWindow | null,
  { name }: { name: string },
  ...payload: unknown[]
): Promise<unknown> {
  // A channel that nobody serves answers undefined instead of failing. An error thrown by the
  // handler becomes a rejection, because this function is async.
  return handlers.get(name)?.(pageEvent(window), ...payload)
}

export function sendFrom(
  window: RealWindow | FakeWindow | null,
  { name }: { name: string },
  ...payload: unknown[]
): void {
  // The event isn't handed out. To see a `returnValue` that the listener sets, a test makes the
  // event with `pageEvent` and calls the listener itself.
  listeners.get(name)?.(pageEvent(window), ...payload)
}

export function pageEvent(window: RealWindow | FakeWindow | null) {
  // Without a window, the event has neither a sender nor a frame.
  const sender = window?.webContents as FakeContents | undefined
  return { sender, senderFrame: sender?.mainFrame, ports: [], returnValue: undefined }
}

export const safeStorage = {
  available: true,
  isEncryptionAvailable: () => safeStorage.available,
  // The prefix takes the place of encryption: 'abc' becomes the bytes of 'locked abc', and
  // decrypting cuts it off again. Bytes without it are refused.
  encryptString: (text: string) => Buffer.from(`locked ${text}`),
  decryptString(bytes: Buffer) {
    const text = bytes.toString()
    if (!text.startsWith('locked ')) throw new Error('not encrypted here')
    return text.slice('locked '.length)
  },
}

export const screen = {
  workArea: { x: 0, y: 0, width: 1920, height: 1000 },
  // Reads `workArea` at each call, so a test can change the screen's size midway.
  getPrimaryDisplay: () => ({ workArea: screen.workArea }),
  getAllDisplays: () => [screen.getPrimaryDisplay()],
  on: vi.fn(),
  off: vi.fn(),
}

export const shell = {
  openExternal: vi.fn(async () => undefined),
  openPath: vi.fn(async () => ''),
  showItemInFolder: vi.fn(),
}

/**
 * Both dialogs answer as if the user had cancelled, until a test gives another answer.
 */
export const dialog = {
  showSaveDialog: vi.fn(async () => ({ canceled: true, filePath: '' })),
  showOpenDialog: vi.fn(async () => ({ canceled: true, filePaths: [] })),
}

type Answer = (streams: unknown) => void

type Permit = (granted: boolean) => void
type Load = (request: { url: string; webContents: FakeContents }, answer: Answer) => void

/**
 * These spies only record the handlers they are given; a test takes a handler from the recorded
 * calls and runs it with its own arguments.
 */
export const session = {
  defaultSession: {
    setPermissionRequestHandler:
      vi.fn<
        (
          handler: (
            contents: FakeContents,
            permission: string,
            answer: Permit,
            details: { requestingUrl: string },
          ) => void,
        ) => void
      >(),
    setPermissionCheckHandler:
      vi.fn<
        (
          handler: (contents: FakeContents | null, permission: string, origin: string) => boolean,
        ) => void
      >(),
    webRequest: { onBeforeRequest: vi.fn<(filter: object, listener: Load) => void>() },
    setDisplayMediaRequestHandler:
      vi.fn<(handler: (request: { frame: unknown }, answer: Answer) => void) => void>(),
  },
}

/**
 * Holds the global `fetch` as it was when this module was loaded; replacing the global one later
 * doesn't change it.
 */
export const net = { fetch }

export const Menu = { buildFromTemplate: vi.fn() }

export const desktopCapturer = { getSources: vi.fn(async (): Promise<unknown[]> => []) }

export class Notification extends EventEmitter {
  static supported = true
  static isSupported = () => Notification.supported
  static readonly shown: Notification[] = []
  /**
   * A text set here makes `show` emit 'failed' with it, and the notification isn't added to
   * `shown`.
   */
  static failure = ''
  constructor(readonly content: { title: string; body: string }) {
    super()
  }
  /**
   * The events are emitted before this returns, so listeners have to be attached before the call.
   */
  show() {
    if (Notification.failure) {
      this.emit('failed', {}, Notification.failure)
    } else {
      Notification.shown.push(this)
      this.emit('show', {})
    }
  }
}
