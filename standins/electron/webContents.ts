import { EventEmitter } from 'node:events'
import { existsSync } from 'node:fs'
import type * as Electron from 'electron'
import { chromium, hasDisplay } from './chromium/chromium'
import { evaluate } from './chromium/evaluate'
import { Navigation } from './chromium/Navigation'
import { LoadError } from './chromium/netErrors'
import { blankPage, type Target } from './chromium/targets'
import { hearKey } from './globalShortcut'
import { bridgeScript } from './road/bridgeScript'
import { clientHost, clientOrigin } from './road/clientOrigin'
import { addressOfFile } from './road/loopback'
import { PageRoad, type RoadOwner } from './road/PageRoad'
import type { KeyPress } from './road/wire'
import { session } from './session'

type OpenHandler = (details: Electron.HandlerDetails) => Electron.WindowOpenHandlerResponse

/** How long a page may take to say whether it wants to stay. */
const mostPatience = 10_000

/** Chromium's own words for a window that a page opens. */
interface WindowWish {
  url: string
  windowName: string
  windowFeatures: string[]
}

/** The part of the framework's pages that the client uses. */
type Offered = Pick<
  Electron.WebContents,
  | 'closeDevTools'
  | 'downloadURL'
  | 'executeJavaScript'
  | 'forcefullyCrashRenderer'
  | 'getURL'
  | 'id'
  | 'isDestroyed'
  | 'isDevToolsOpened'
  | 'isLoading'
  | 'loadFile'
  | 'loadURL'
  | 'mainFrame'
  | 'openDevTools'
  | 'reload'
  | 'send'
  | 'setWindowOpenHandler'
  | 'stop'
>

/** Chromium doesn't tell a page's driver why. */
const crash: Electron.RenderProcessGoneDetails = { reason: 'crashed', exitCode: 1 }

let lastId = 0

/** The page of one window. */
export class WebContents extends EventEmitter implements Offered, RoadOwner {
  readonly id = ++lastId
  readonly session = session.defaultSession
  readonly page: Promise<Target>
  /** The window was given a page from the client's own folder. */
  isClientPage = false
  /** Where the window opens. Only of a client's page it's certain that it can be loaded. */
  firstPage = blankPage

  private readonly road = new PageRoad(this)
  private readonly navigation: Navigation
  private openHandler: OpenHandler = () => ({ action: 'allow' })
  /** Windows that the page has asked for and that haven't come up yet. */
  private readonly wishes: WindowWish[] = []
  private targetId?: string
  private destroyed = false
  private onLeft?: (left: boolean) => void
  private devTools?: string

  constructor(
    private readonly settings: Electron.WebPreferences,
    opening: Promise<Target>,
  ) {
    super()
    this.page = opening.then((page) => this.prepare(page))
    // A window that closes while it opens is nobody's trouble.
    this.page.catch(() => undefined)
    this.navigation = new Navigation(this, this.page)
  }

  get mainFrame(): Electron.WebFrameMain {
    const url = this.getURL()
    return this.frame(URL.canParse(url) ? new URL(url).origin : 'null')
  }

  isDestroyed = (): boolean => this.destroyed

  isLoading = (): boolean => this.navigation.loading

  getURL = (): string => this.navigation.url

  async loadFile(file: string, options: Electron.LoadFileOptions = {}): Promise<void> {
    const address = new URL(addressOfFile(file))
    if (options.hash) address.hash = options.hash
    if (options.search) address.search = options.search
    if (!existsSync(file)) this.navigation.fail(new LoadError('ERR_FILE_NOT_FOUND', address.href))
    this.isClientPage = true
    this.firstPage = address.href
    return this.navigation.load(address.href)
  }

  async loadURL(url: string): Promise<void> {
    this.isClientPage = false
    if (!URL.canParse(url)) this.navigation.fail(new LoadError('ERR_INVALID_URL', url))
    return this.navigation.load(url)
  }

  reload(): void {
    this.navigation.reload()
  }

  stop(): void {
    this.command('Page.stopLoading')
  }

  forcefullyCrashRenderer(): void {
    this.command('Page.crash')
  }

  /** Throws for a value that can't be cloned, and when the page is gone. */
  send(channel: string, ...args: unknown[]): void {
    if (this.destroyed) throw new TypeError('Object has been destroyed')
    this.road.push(channel, args)
  }

  async executeJavaScript(code: string): Promise<unknown> {
    return evaluate(await this.page, code)
  }

  downloadURL(url: string): void {
    this.session.download(url, this)
  }

  isDevToolsOpened = (): boolean => this.devTools !== undefined

  async openDevTools(): Promise<void> {
    if (this.settings.devTools === false || this.isDevToolsOpened()) return
    this.devTools = ''
    const { id: targetId } = await this.page
    if (hasDisplay) {
      const tools = await chromium.send<{ targetId: string }>('Target.openDevTools', { targetId })
      this.devTools = tools.targetId
    }
  }

  closeDevTools(): void {
    if (!this.isDevToolsOpened()) return
    chromium.closePage(this.devTools)
    this.devTools = undefined
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.openHandler = handler
  }

  /** What the page asked for when it opened a window, and whether it may have it. */
  admitWindow(): { details: Electron.HandlerDetails; answer: Electron.WindowOpenHandlerResponse } {
    const { url, windowName, windowFeatures } = this.wishes.shift() as WindowWish
    const details: Electron.HandlerDetails = {
      url,
      frameName: windowName,
      features: windowFeatures.join(),
      disposition: 'new-window',
      referrer: { url: this.getURL(), policy: 'default' },
    }
    return { details, answer: this.openHandler(details) }
  }

  /** Whether Chromium knows this page by the id. */
  isTarget = (id: string): boolean => this.targetId === id

  /** Closes the page. One that asks to stay does so, unless the desktop process overrules it. */
  async leave(): Promise<boolean> {
    // There is no page yet that could ask.
    if (!this.getURL()) return true
    // Chromium lets only pages ask that the user has touched, and the framework every page.
    this.command('Runtime.evaluate', { expression: '', userGesture: true })
    this.command('Page.close')
    return new Promise((resolve) => {
      this.onLeft = resolve
      // A page that is only just coming may miss it, and nothing would ever end.
      setTimeout(resolve, mostPatience, true)
    })
  }

  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.road.close()
    // Asks nobody.
    this.page.then(({ id }) => chromium.closePage(id)).catch(() => undefined)
    this.emit('destroyed')
  }

  /** Sends a command to the page as soon as it's there; one that can't be followed is dropped. */
  command(method: string, parameters?: Record<string, unknown>): void {
    this.page.then((page) => page.send(method, parameters)).catch(() => undefined)
  }

  tellFocus(focused: boolean): void {
    this.road.tellFocus(focused)
  }

  /** A page that has led a client's window elsewhere doesn't speak for it. */
  admits(origin: string): boolean {
    return this.isClientPage ? origin === clientOrigin : origin !== ''
  }

  frame(origin: string): Electron.WebFrameMain {
    return { frameTreeNodeId: this.id, origin, url: this.getURL() } as Electron.WebFrameMain
  }

  onKey(key: KeyPress): boolean {
    if (hasDisplay && key.type === 'keyDown' && !key.isAutoRepeat) hearKey(key)
    let prevented = false
    const preventDefault = () => {
      prevented = true
    }
    this.emit('before-input-event', { preventDefault }, { ...key, isComposing: false, location: 0 })
    return prevented
  }

  onWindowNews(focused: boolean): void {
    this.emit('window-news', focused)
  }

  private async prepare(page: Target): Promise<Target> {
    this.targetId = page.id
    page.onEvent((method, parameters) => this.hear(method, parameters))
    const commands = this.navigation.follow(page)
    const { preload, additionalArguments = [] } = this.settings
    if (preload) {
      const { LUMORA_CLIENT_NAME: clientName } = process.env
      const link = { key: this.road.key, host: clientHost, clientOrigin, hasDisplay, clientName }
      const source = bridgeScript(preload, link, additionalArguments)
      // A window beside another client page is held back when its document already exists.
      const script = { source, runImmediately: true }
      commands.push(page.send('Page.addScriptToEvaluateOnNewDocument', script))
    }
    // A page that begins before Chromium has answered begins without the script.
    await Promise.all(commands)
    page.begin()
    return page
  }

  private hear(method: string, parameters: Record<string, unknown>): void {
    // Chromium tells of a page until it has closed it.
    if (this.destroyed) return
    if (method === 'detached') this.onGone()
    else if (method === 'Inspector.targetCrashed') this.emit('render-process-gone', {}, crash)
    else if (method === 'Page.windowOpen') this.wishes.push(parameters as unknown as WindowWish)
    else if (method === 'Page.javascriptDialogOpening') this.onDialog(parameters.type)
    else this.navigation.hear(method, parameters as never)
  }

  private onGone(): void {
    if (this.onLeft) this.onLeft(true)
    else this.destroy()
  }

  private onDialog(type: unknown): void {
    let accept = false
    if (type === 'beforeunload') {
      const preventDefault = () => {
        accept = true
      }
      this.emit('will-prevent-unload', { preventDefault })
      if (!accept) {
        this.onLeft?.(false)
        this.onLeft = undefined
      }
    }
    // Nobody can click another one away that is shown nowhere.
    else if (hasDisplay) return
    this.command('Page.handleJavaScriptDialog', { accept })
  }
}
