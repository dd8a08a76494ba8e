/*
 * Keeps the state of each window here, in plain fields, and brings it to Chromium's window on the
 * screen through `arrange`. The page is opened asynchronously while the window can already be
 * used, so earlier calls change the fields and `followPage` arranges the window once the page is
 * there. In the other direction, with a display, news from the screen is read back and turned into
 * the same state changes and events. The set of open windows is shared with `app`, which a window
 * tells when it refuses to close or is gone.
 */
import { EventEmitter } from 'node:events'
import type * as Electron from 'electron'
import { app } from './app'
import { chromium, hasDisplay } from './chromium/chromium'
import { learnDisplays } from './chromium/displays'
import { openedByPages, openPage, type Target, windowIsReady } from './chromium/targets'
import { WindowFrame } from './chromium/WindowFrame'
import { servePagesAfter } from './road/loopback'
import { system } from './system'
import { WebContents } from './webContents'
import { openWindows } from './windows'

type Options = Electron.BrowserWindowConstructorOptions
type Rectangle = Electron.Rectangle

/** The part of the framework's windows that the client uses. */
type Offered = Pick<
  Electron.BrowserWindow,
  | 'blur'
  | 'close'
  | 'destroy'
  | 'flashFrame'
  | 'focus'
  | 'getBounds'
  | 'getSize'
  | 'getTitle'
  | 'hide'
  | 'id'
  | 'isDestroyed'
  | 'isFocused'
  | 'isFullScreen'
  | 'isMaximizable'
  | 'isMaximized'
  | 'isMinimized'
  | 'isVisible'
  | 'loadFile'
  | 'loadURL'
  | 'maximize'
  | 'minimize'
  | 'moveTop'
  | 'removeMenu'
  | 'restore'
  | 'setAlwaysOnTop'
  | 'setBounds'
  | 'setFullScreen'
  | 'setIgnoreMouseEvents'
  | 'setMenuBarVisibility'
  | 'setMinimumSize'
  | 'setVisibleOnAllWorkspaces'
  | 'show'
  | 'showInactive'
  | 'unmaximize'
>

let lastId = 0

export class BrowserWindow extends EventEmitter implements Offered {
  private static focused: BrowserWindow | null = null

  static getAllWindows = (): BrowserWindow[] => [...openWindows] as BrowserWindow[]

  static getFocusedWindow = (): BrowserWindow | null => BrowserWindow.focused

  static fromId = (id: number): BrowserWindow | null =>
    BrowserWindow.getAllWindows().find((window) => window.id === id) ?? null

  /**
   * A destroyed window would throw here when asked for its `webContents`, but it has left the set
   * before that.
   */
  static fromWebContents = (contents: unknown): BrowserWindow | null =>
    BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null

  readonly id = ++lastId
  readonly webContents: WebContents
  /** What Chromium can't do with a window is kept here for tests to see. */
  readonly traits = {
    alwaysOnTop: false,
    flashing: false,
    ignoresMouse: false,
    menuBar: true,
    onAllWorkspaces: false,
  }

  private readonly frame: WindowFrame
  private bounds: Rectangle
  private destroyed = false
  private shown = false
  private minimized = false
  /** Where the window was before it filled the screen. */
  private bigger?: { state: 'maximized' | 'fullscreen'; normal: Rectangle }
  private readonly title: string
  private newsTimer?: NodeJS.Timeout

  /** A window that a page has opened by itself comes with its page. */
  constructor(
    private readonly options: Options = {},
    opened?: Target,
  ) {
    super()
    this.bounds = firstBounds(options)
    this.title = options.title ?? app.name
    this.traits.alwaysOnTop = options.alwaysOnTop === true
    // `open` reads `webContents`, which isn't set yet; this works because it first awaits, and
    // goes on only after the constructor has finished.
    const opening = opened ? Promise.resolve(opened) : this.open()
    this.webContents = new WebContents(options.webPreferences ?? {}, opening)
    this.frame = new WindowFrame(this.webContents.page)
    openWindows.add(this)
    this.followPage()
    app.emit('web-contents-created', {}, this.webContents)
    if (options.show !== false) this.show()
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url)
  }

  loadFile(file: string, options?: Electron.LoadFileOptions): Promise<void> {
    return this.webContents.loadFile(file, options)
  }

  isDestroyed = (): boolean => this.destroyed

  close(): void {
    const event = { defaultPrevented: false, preventDefault: () => (event.defaultPrevented = true) }
    this.emit('close', event)
    // The page may take its time or want to stay, so the window goes later, if at all; in both
    // refusals a running quit is called off.
    if (event.defaultPrevented) app.keepRunning()
    else this.webContents.leave().then((left) => (left ? this.destroy() : app.keepRunning()))
  }

  destroy(): void {
    if (this.destroyed) return
    if (BrowserWindow.focused === this) BrowserWindow.focused = null
    // The flag is set before the rest is torn down, since destroying the contents may report back
    // as `destroyed`, and `followPage` would then start a second closing.
    this.destroyed = true
    clearTimeout(this.newsTimer)
    openWindows.delete(this)
    this.webContents.destroy()
    // Listeners of `closed` already meet a window that refuses calls; `emit` itself still works,
    // being inherited from `EventEmitter`.
    refuseCalls(this)
    this.emit('closed')
    app.windowClosed()
  }

  show(): void {
    this.appear()
    this.focus()
  }

  showInactive(): void {
    this.appear()
    // A window that comes up on the screen has taken the keyboard.
    BrowserWindow.focused?.frame.raise()
  }

  private appear(): void {
    if (this.shown) return
    this.shown = true
    // First, for whoever hears it may make the window larger.
    this.emit('show')
    this.arrange()
  }

  hide(): void {
    if (!this.shown) return
    this.shown = false
    this.blur()
    this.arrange()
    this.emit('hide')
  }

  isVisible(): boolean {
    return this.shown && !this.minimized
  }

  focus(): void {
    if (!this.isVisible() || this.options.focusable === false || this.isFocused()) return
    this.frame.raise()
    this.takeFocus()
  }

  /**
   * Also serves focus that the user gave on the screen, where the window is raised already and the
   * checks of `focus` don't apply.
   */
  private takeFocus(): void {
    if (this.isFocused()) return
    // The old window gives up the focus first, so its `blur` comes before this window's `focus`.
    BrowserWindow.focused?.blur()
    BrowserWindow.focused = this
    this.traits.flashing = false
    this.webContents.tellFocus(true)
    this.emit('focus')
  }

  blur(): void {
    if (!this.isFocused()) return
    BrowserWindow.focused = null
    this.webContents.tellFocus(false)
    this.emit('blur')
  }

  isFocused(): boolean {
    return BrowserWindow.focused === this
  }

  minimize(): void {
    if (this.minimized || this.options.minimizable === false) return
    this.minimized = true
    this.blur()
    this.arrange()
    this.emit('minimize')
  }

  restore(): void {
    if (!this.minimized) return
    this.minimized = false
    this.arrange()
    this.emit('restore')
    this.focus()
  }

  isMinimized(): boolean {
    return this.minimized
  }

  maximize(): void {
    this.appear()
    this.fill('maximized')
  }

  unmaximize(): void {
    this.unfill('maximized')
  }

  isMaximized(): boolean {
    return this.bigger?.state === 'maximized'
  }

  isMaximizable(): boolean {
    return this.options.maximizable !== false && this.options.resizable !== false
  }

  setFullScreen(flag: boolean): void {
    if (flag) this.fill('fullscreen')
    else this.unfill('fullscreen')
  }

  isFullScreen(): boolean {
    return this.bigger?.state === 'fullscreen'
  }

  getBounds(): Rectangle {
    return { ...this.bounds }
  }

  getSize(): number[] {
    return [this.bounds.width, this.bounds.height]
  }

  setBounds(bounds: Partial<Rectangle>): void {
    const before = this.bounds
    // Given sides replace the old ones and the limits come last: from 500 by 300, `{ width: 200 }`
    // with a `minWidth` of 400 gives 400 by 300.
    this.bounds = withinLimits({ ...before, ...bounds }, this.options)
    const { x, y, width, height } = this.bounds
    const isMoved = x !== before.x || y !== before.y
    if (isMoved) this.emit('move')
    const isResized = width !== before.width || height !== before.height
    if (isMoved || isResized) this.arrange()
    if (isResized) this.emit('resize')
  }

  setMinimumSize(minWidth: number, minHeight: number): void {
    Object.assign(this.options, { minWidth, minHeight })
  }

  moveTop(): void {
    this.frame.raise()
  }

  getTitle(): string {
    return this.title
  }

  setAlwaysOnTop(flag: boolean): void {
    this.traits.alwaysOnTop = flag
  }

  setVisibleOnAllWorkspaces(visible: boolean): void {
    this.traits.onAllWorkspaces = visible
  }

  setIgnoreMouseEvents(ignore: boolean): void {
    this.traits.ignoresMouse = ignore
  }

  flashFrame(flag: boolean): void {
    this.traits.flashing = flag
  }

  setMenuBarVisibility(visible: boolean): void {
    this.traits.menuBar = visible
  }

  removeMenu(): void {
    this.traits.menuBar = false
  }

  private fill(state: 'maximized' | 'fullscreen'): void {
    // A window that already fills the screen keeps its state, or its normal bounds would be
    // overwritten with the large ones.
    if (this.bigger) return
    this.bigger = { state, normal: this.bounds }
    this.minimized = false
    const display = system.displays[0]
    this.bounds = (state === 'maximized' ? display?.workArea : display?.bounds) ?? this.bounds
    this.arrange()
    this.emit('resize')
    this.emit(state === 'maximized' ? 'maximize' : 'enter-full-screen')
  }

  private unfill(state: 'maximized' | 'fullscreen'): void {
    if (this.bigger?.state !== state) return
    this.bounds = this.bigger.normal
    this.bigger = undefined
    this.arrange()
    this.emit('resize')
    this.emit(state === 'maximized' ? 'unmaximize' : 'leave-full-screen')
  }

  private async open(): Promise<Target> {
    // Whoever makes a window tells it in the same breath what to load.
    await Promise.resolve()
    const url = this.webContents.firstPage
    const neverShown = this.options.focusable === false && this.options.show === false
    if (!neverShown) servePagesAfter(this.webContents.page)
    const page = await openPage({ url, neverShown, ...this.bounds })
    // Only now the real screen is known, and with it the place of a window that has none yet.
    if (await learnDisplays(page)) this.bounds = firstBounds(this.options)
    return page
  }

  /** Brings the window on the screen to where it stands here. */
  private arrange(): void {
    const { state = 'normal', normal = this.bounds } = this.bigger ?? {}
    // With a display, Chromium's window gets the normal bounds and the state that makes it large;
    // without one, it's given the filled size directly.
    const bounds = hasDisplay ? normal : this.bounds
    this.frame.arrange(bounds, this.isVisible() ? state : 'minimized')
  }

  private followPage(): void {
    this.webContents.once('painted', () => {
      windowIsReady()
      this.emit('ready-to-show')
    })
    this.webContents.once('destroyed', () => {
      if (this.destroyed) return
      // The user has closed the window on the screen, where nobody can hold him back.
      this.emit('close', { defaultPrevented: false, preventDefault: () => undefined })
      this.destroy()
    })
    // The page is there: now the window can take its place.
    this.webContents.page.then(() => this.destroyed || this.arrange()).catch(() => undefined)
    if (!hasDisplay) return
    // Chromium draws nothing for a window that is still hidden, unless it's filmed.
    this.webContents.command('Page.startScreencast', { format: 'jpeg', quality: 0 })
    this.webContents.once('painted', () => this.webContents.command('Page.stopScreencast'))
    this.webContents.on('window-news', (focused) => {
      // Each new message starts the wait again, so a burst of them leads to one reading with the
      // last `focused`.
      clearTimeout(this.newsTimer)
      // A window manager takes its time to do what it was told.
      this.newsTimer = setTimeout(() => this.followUser(focused).catch(() => undefined), 150)
    })
  }

  /** Takes over what the user has done to the window on the screen. */
  private async followUser(focused: boolean): Promise<void> {
    const news = this.newsTimer
    const { bounds, state } = await this.frame.read()
    // While the frame was read, newer news may have started another timer; this reading is out of
    // date then and is dropped.
    if (this.destroyed || news !== this.newsTimer) return
    if (state === 'minimized') {
      // Hidden windows are minimized on the screen as well, so this counts as the user's doing
      // only if the window should be visible.
      if (this.isVisible()) this.minimize()
      return
    }
    if (!this.shown) this.appear()
    if (this.minimized) this.restore()
    if (state === 'maximized') this.fill('maximized')
    else this.unfill('maximized')
    // A window that fills the screen has its bounds from `fill`; only normal ones are the user's
    // choice.
    if (state === 'normal') this.takeBounds(bounds)
    if (focused) this.takeFocus()
    else this.blur()
  }

  private takeBounds(bounds: Rectangle): void {
    const before = this.bounds
    // The real bounds are taken first so that `setBounds` compares with what is on the screen:
    // drawn 1200 wide with a `maxWidth` of 1000, the window emits `resize` at 1200, then is
    // arranged at 1000 and emits it again. Within the limits the second step finds no change.
    this.bounds = bounds
    if (bounds.x !== before.x || bounds.y !== before.y) this.emit('move')
    if (bounds.width !== before.width || bounds.height !== before.height) this.emit('resize')
    // The user may have drawn it larger than the client allows.
    this.setBounds(bounds)
  }
}

/** Any call on a window that is gone throws, save the question whether it's gone. */
function refuseCalls(window: BrowserWindow): void {
  const refuse = () => {
    throw new TypeError('Object has been destroyed')
  }
  // Covers the private methods too, as they are ordinary ones at run time. `isDestroyed` is a
  // field of the instance and isn't found here; `destroy` is left out so that a second call just
  // returns.
  for (const name of Object.getOwnPropertyNames(BrowserWindow.prototype)) {
    if (name === 'constructor' || name === 'destroy') continue
    Object.defineProperty(window, name, { value: refuse })
  }
  Object.defineProperty(window, 'webContents', { get: refuse })
}

function firstBounds(options: Options): Rectangle {
  const { width = 800, height = 600 } = options
  // The size is limited before centring, or a window made larger by `minWidth` would sit off the
  // middle.
  const size = withinLimits({ x: 0, y: 0, width, height }, options)
  const { x, y } = centred(size)
  return { ...size, x: options.x ?? x, y: options.y ?? y }
}

function centred({ width, height }: Rectangle): { x: number; y: number } {
  const { workArea } = system.displays[0] ?? { workArea: { x: 0, y: 0, width, height } }
  // In a work area of 1920 by 1040 at 0, 0, a window of 800 by 600 gets x 560 and y 220. Without a
  // display the area is the window itself, which gives 0, 0.
  return {
    x: workArea.x + Math.floor((workArea.width - width) / 2),
    y: workArea.y + Math.floor((workArea.height - height) / 2),
  }
}

function withinLimits(bounds: Rectangle, options: Options): Rectangle {
  // The upper limit is applied last, so it wins if the two contradict each other.
  const within = (length: number, least = 0, most = Number.POSITIVE_INFINITY) =>
    Math.min(Math.max(Math.round(length), least), most)
  return {
    x: Math.round(bounds.x),
    y: Math.round(bounds.y),
    width: within(bounds.width, options.minWidth, options.maxWidth),
    height: within(bounds.height, options.minHeight, options.maxHeight),
  }
}

openedByPages.receive = (target, openerId) => {
  const opener = BrowserWindow.getAllWindows().find(({ webContents }) =>
    webContents.isTarget(openerId),
  )
  const contents = opener?.webContents
  const { details, answer } = contents?.admitWindow() ?? {}
  // An opener that is unknown or gone gives no answer, which counts as a refusal.
  if (answer?.action !== 'allow') {
    refuseWindow(target)
    return
  }
  const window = new BrowserWindow(answer.overrideBrowserWindowOptions, target)
  opener?.once('closed', () => window.destroy())
  contents?.emit('did-create-window', window, { ...details, options: {} })
}

/**
 * The page has to begin, or its opener, which may run on the same thread, would hang with it. It's
 * closed as soon as it has begun or asks for its address, which it doesn't get.
 */
function refuseWindow(target: Target): void {
  const close = () => chromium.closePage(target.id)
  // Listening starts before requests are held, so that the first one held isn't missed.
  target.onEvent(close)
  target.send('Fetch.enable').catch(() => undefined)
  target.begin().then(close)
}
