import { randomBytes } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { existsSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import type * as Electron from 'electron'
import { bridgeScript } from './bridgeScript'
import { chromium, hasDisplay } from './chromium'
import { clientHost, clientOrigin } from './clientOrigin'
import { pack } from './clone'
import { answerInvoke, ipcMain } from './ipcMain'
import { addressOfFile, type PageLink, type PageSocket, pageLinks } from './loopback'
import { MessagePortMain } from './messagePort'
import { LoadError } from './netErrors'
import type { Target } from './targets'
import type { FromPage, Hello, KeyPress, Question, ToPage } from './wire'

/** A push that was sent while its page was still being loaded. */
interface EarlyPush {
  at: number
  channel: string
  packed: Uint8Array
}

interface NavigatedFrame {
  url: string
  parentId?: string
  unreachableUrl?: string
}

/** The parts of Chromium's page events that are read here. */
interface PageEvent {
  frameId: string
  name: string
  url: string
  type: string
  frame?: NavigatedFrame
}

interface PausedRequest {
  requestId: string
  frameId: string
  request: { url: string }
}

type OpenHandler = (details: Electron.HandlerDetails) => Electron.WindowOpenHandlerResponse

let lastId = 0

/** The page of one window: what it shows, and the road to its bridge script. */
export class WebContents extends EventEmitter implements PageLink {
  readonly id = ++lastId
  readonly key = randomBytes(24).toString('base64url')

  private readonly target: Promise<Target>
  private targetId?: string
  private openHandler?: OpenHandler
  private destroyed = false
  private loading = false
  private unreachable = false
  private firstAddress?: string
  /** The address that the desktop process is loading. */
  private askedFor?: string
  private url = ''
  private title = ''
  private devToolsOpen = false
  /** Counts the loads that were asked for; an older one that still runs has been given up. */
  private lastLoad = 0
  private loaded?: () => void
  /** Set while the window shows a page from the client's own folder. */
  private clientPage = false

  private socket?: PageSocket
  private readonly channels = new Set<string>()
  private readonly ports = new Map<number, MessagePortMain>()
  private early: EarlyPush[] = []

  constructor(
    private readonly settings: Electron.WebPreferences,
    open: (address: string) => Promise<Target>,
  ) {
    super()
    pageLinks.set(this.key, this)
    this.target = Promise.resolve()
      .then(() => open((this.firstAddress ??= 'about:blank')))
      .then((target) => this.prepare(target))
    // Whoever uses the page hears of the failure; a window that nobody loads stays silent.
    this.target.catch(() => undefined)
  }

  isDestroyed(): boolean {
    return this.destroyed
  }

  isLoading(): boolean {
    return this.loading
  }

  getURL(): string {
    return this.url
  }

  getTitle(): string {
    return this.title
  }

  get mainFrame(): Electron.WebFrameMain {
    const origin = URL.canParse(this.url) ? new URL(this.url).origin : 'null'
    return this.frame(origin)
  }

  loadFile(file: string, options: Electron.LoadFileOptions = {}): Promise<void> {
    const address = new URL(addressOfFile(file))
    if (options.hash) address.hash = options.hash
    if (options.search) address.search = options.search
    if (!existsSync(file)) return this.fail(new LoadError('ERR_FILE_NOT_FOUND', address.href))
    this.clientPage = true
    return this.load(address.href)
  }

  loadURL(url: string): Promise<void> {
    this.clientPage = false
    if (!URL.canParse(url)) return this.fail(new LoadError('ERR_INVALID_URL', url))
    return this.load(url)
  }

  reload(): void {
    this.command('Page.reload')
  }

  /** Throws for a value that can't be cloned, and when the page is gone. */
  send(channel: string, ...args: unknown[]): void {
    if (this.destroyed) throw new TypeError('Object has been destroyed')
    const packed = pack({ kind: 'push', channel, args } satisfies ToPage)
    if (this.socket && this.channels.has(channel)) this.socket.send(packed)
    if (!this.socket || this.loading) this.early.push({ at: Date.now(), channel, packed })
  }

  async executeJavaScript(code: string): Promise<unknown> {
    const page = await this.target
    const { result, exceptionDetails } = await page.send<{
      result: { value: unknown }
      exceptionDetails?: { exception?: { description?: string } }
    }>('Runtime.evaluate', { expression: code, awaitPromise: true, returnByValue: true })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description)
    return result.value
  }

  isDevToolsOpened(): boolean {
    return this.devToolsOpen
  }

  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    pageLinks.delete(this.key)
    this.disconnect()
    this.command('Page.close')
    this.emit('destroyed')
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.openHandler = handler
  }

  /** Whether a window that this page asks for may open; without a rule it may. */
  askToOpen(url: string): Electron.WindowOpenHandlerResponse {
    const details = { url, frameName: '', features: '', disposition: 'new-window' as const }
    return (
      this.openHandler?.({ ...details, referrer: { url: '', policy: 'default' } }) ?? {
        action: 'allow',
      }
    )
  }

  /** Whether Chromium knows this page by the id. */
  shows(targetId: string): boolean {
    return this.targetId === targetId
  }

  /** The page fills its window, which in Chromium may have bars of its own. */
  resize({ width, height }: { width: number; height: number }): void {
    const resized = this.target.then(async ({ id }) => {
      const { windowId } = await chromium.send('Browser.getWindowForTarget', { targetId: id })
      await chromium.send('Browser.setContentsSize', { windowId, width, height })
    })
    resized.catch(() => undefined)
  }

  /** Sends a command to the page as soon as it's there; one that can't be followed is dropped. */
  command(method: string, parameters?: Record<string, unknown>): void {
    this.target.then((page) => page.send(method, parameters)).catch(() => undefined)
  }

  // The page's road to the desktop process.

  admits(origin: string): boolean {
    return this.clientPage ? origin === clientOrigin : origin !== ''
  }

  connect(socket: PageSocket, hello: Hello): (message: FromPage) => void {
    this.disconnect()
    this.socket = socket
    socket.onClosed(() => {
      if (this.socket === socket) this.disconnect()
    })
    for (const channel of hello.channels) this.channels.add(channel)
    for (const push of this.early) {
      if (push.at >= hello.startedAt && this.channels.has(push.channel)) socket.send(push.packed)
    }
    this.early = []
    return (message) => this.hear(message, socket)
  }

  answer(question: Question, origin: string): unknown {
    if (question.kind === 'input') return this.press(question.input)
    if (question.kind === 'sendSync') return this.readSync(question.channel, question.args, origin)
    return undefined
  }

  openPort(port: number, stream: ServerResponse): void {
    this.port(port).openStream(stream)
  }

  private disconnect(): void {
    this.socket?.close()
    this.socket = undefined
    this.channels.clear()
    for (const port of this.ports.values()) port.close()
    this.ports.clear()
  }

  private hear(message: FromPage, socket: PageSocket): void {
    switch (message.kind) {
      case 'invoke':
        return void this.invoke(message, socket)
      case 'send':
        ipcMain.emit(message.channel, this.event(socket.origin, message.port), ...message.args)
        return
      case 'listen':
        this.channels.add(message.channel)
        return
      case 'portMessage':
        return this.port(message.port).hear(message.data)
      case 'portClosed':
        return this.port(message.port).close()
      case 'input':
        return void this.press(message.input)
    }
  }

  private async invoke(
    { id, channel, args }: Extract<FromPage, { kind: 'invoke' }>,
    socket: PageSocket,
  ): Promise<void> {
    let answer: Uint8Array
    try {
      const event = this.event(socket.origin) as unknown as Electron.IpcMainInvokeEvent
      const value = await answerInvoke(channel, event, args)
      answer = pack({ kind: 'answer', id, value } satisfies ToPage)
    } catch (error) {
      answer = pack({ kind: 'refusal', id, error: String(error) } satisfies ToPage)
    }
    // The window may be gone by now; then nobody waits for the answer.
    if (this.socket === socket) socket.send(answer)
  }

  private readSync(channel: string, args: unknown[], origin: string): unknown {
    const event = this.event(origin)
    ipcMain.emit(channel, event, ...args)
    return event.returnValue
  }

  private event(origin: string, port?: number) {
    return {
      sender: this,
      senderFrame: this.frame(origin),
      ports: port === undefined ? [] : [this.port(port)],
      returnValue: undefined as unknown,
      reply: (channel: string, ...args: unknown[]) => this.send(channel, ...args),
    }
  }

  private frame(origin: string): Electron.WebFrameMain {
    return { frameTreeNodeId: this.id, origin, url: this.url } as Electron.WebFrameMain
  }

  private port(number: number): MessagePortMain {
    const known = this.ports.get(number)
    if (known) return known
    const port = new MessagePortMain()
    this.ports.set(number, port)
    port.once('close', () => this.ports.delete(number))
    return port
  }

  /** Whether the page must not see the key. */
  private press(input: KeyPress): boolean {
    let held = false
    const event = { preventDefault: () => (held = true) }
    this.emit('before-input-event', event, { ...input, isComposing: false, location: 0 })
    return held
  }

  // What Chromium tells of the page.

  private async prepare(page: Target): Promise<Target> {
    this.targetId = page.id
    page.onEvent((method, parameters) => this.onPageEvent(page, method, parameters))
    const { preload, additionalArguments = [] } = this.settings
    const commands = [
      page.send('Page.enable'),
      page.send('Page.setLifecycleEventsEnabled', { enabled: true }),
    ]
    if (preload) {
      const link = { key: this.key, host: clientHost, clientOrigin }
      const source = bridgeScript(preload, link, additionalArguments)
      // Beside another page of the client the document may stand already, held before its scripts.
      const script = { source, runImmediately: true }
      commands.push(page.send('Page.addScriptToEvaluateOnNewDocument', script))
    }
    if (this.listenerCount('will-navigate') > 0) {
      const patterns = [{ resourceType: 'Document' }]
      commands.push(page.send('Fetch.enable', { patterns }))
    }
    // A page that begins before its process has answered begins without the script.
    await Promise.all(commands)
    page.resume()
    return page
  }

  private onPageEvent(page: Target, method: string, parameters: Record<string, unknown>): void {
    const { frameId, name, url, frame, type } = parameters as unknown as PageEvent
    const ofPage = frameId === page.id
    switch (method) {
      case 'Page.frameStartedLoading':
        return ofPage ? this.setLoading(true) : undefined
      case 'Page.frameStoppedLoading':
        return ofPage ? this.setLoading(false) : undefined
      case 'Page.frameNavigated':
        return frame && this.onNavigated(frame)
      case 'Page.navigatedWithinDocument':
        if (!ofPage) return
        this.url = url
        return void this.emit('did-navigate-in-page', {}, url, true)
      case 'Page.lifecycleEvent':
        return ofPage ? this.onLifecycle(name) : undefined
      case 'Page.javascriptDialogOpening':
        return this.answerDialog(type)
      case 'Fetch.requestPaused':
        return this.onRequest(page, parameters as unknown as PausedRequest)
      case 'detached':
        return this.destroy()
    }
  }

  private setLoading(loading: boolean): void {
    if (this.loading === loading) return
    this.loading = loading
    this.emit(loading ? 'did-start-loading' : 'did-stop-loading')
  }

  private onNavigated({ url, unreachableUrl, parentId }: NavigatedFrame): void {
    if (!parentId) {
      this.url = unreachableUrl ?? url
      this.unreachable = unreachableUrl !== undefined
      if (!this.unreachable) this.emit('did-navigate', {}, url, 200, 'OK')
    }
    const asked = !parentId && unreachableUrl === this.askedFor
    if (!parentId) this.askedFor = undefined
    // A load that the desktop process asked for is answered with a better reason.
    if (!unreachableUrl || asked) return
    const error = new LoadError('ERR_FAILED', unreachableUrl)
    this.emit('did-fail-load', {}, error.errno, error.code, error.url, !parentId)
  }

  private onLifecycle(name: string): void {
    if (this.unreachable || this.url === 'about:blank') return
    if (name === 'DOMContentLoaded') this.emit('dom-ready', {})
    if (name === 'firstContentfulPaint') this.emit('painted')
    if (name === 'load') {
      this.loaded?.()
      this.emit('did-finish-load')
    }
  }

  /** Nobody can click a dialog away that is shown nowhere. */
  private answerDialog(type: string): void {
    if (!hasDisplay)
      this.command('Page.handleJavaScriptDialog', { accept: type === 'beforeunload' })
  }

  private onRequest(page: Target, { requestId, request, frameId }: PausedRequest): void {
    let prevented = false
    if (frameId === page.id && request.url !== this.askedFor) {
      const details = { url: request.url, isMainFrame: true, isSameDocument: false }
      const event = { ...details, preventDefault: () => (prevented = true) }
      this.emit('will-navigate', event, request.url)
    }
    const errorReason = 'Aborted'
    if (prevented) this.command('Fetch.failRequest', { requestId, errorReason })
    else this.command('Fetch.continueRequest', { requestId })
  }

  private async load(url: string): Promise<void> {
    const load = ++this.lastLoad
    this.loading = true
    this.askedFor = url.split('#')[0]
    const finished = new Promise<void>((resolve) => {
      this.loaded = resolve
    })
    if (this.firstAddress === undefined && this.clientPage) {
      // The window opens with this address, which spares it a blank page before.
      this.firstAddress = url
      await this.target
      return finished
    }
    const page = await this.target
    const { errorText, loaderId } = await page.send<{ errorText?: string; loaderId?: string }>(
      'Page.navigate',
      { url },
    )
    if (load !== this.lastLoad) throw new LoadError('ERR_ABORTED', url)
    if (errorText) return this.fail(new LoadError(errorText, url))
    // Without a loader only the hash has changed.
    if (loaderId) await finished
  }

  private async fail(error: LoadError): Promise<void> {
    this.loading = false
    this.emit('did-fail-load', {}, error.errno, error.code, error.url, true)
    throw error
  }
}
