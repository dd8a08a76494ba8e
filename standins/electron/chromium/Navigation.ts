import type { EventEmitter } from 'node:events'
import { LoadError } from './netErrors'
import { blankPage, type Target } from './targets'

interface Frame {
  url: string
  parentId?: string
  unreachableUrl?: string
}

/** The parts of Chromium's page events that are read here. */
interface News {
  frameId: string
  name: string
  url: string
  frame: Frame
  requestId: string
  request: { url: string }
}

/** As Chromium writes an address that it asks a server for. */
const withoutHash = (url: string) => URL.canParse(url) && new URL(url).href.split('#')[0]

/** Leads a page from address to address and tells of it in the framework's words. */
export class Navigation {
  url = ''
  loading = false

  private page?: Target
  private unreachable = false
  private guarded = false
  /** The address that the desktop process is loading. */
  private askedFor?: string | false
  private lastLoad = 0
  private onLoaded?: () => void

  constructor(
    private readonly contents: EventEmitter,
    private readonly opened: Promise<Target>,
  ) {}

  /** What has to be known before the page begins. */
  follow(page: Target): Promise<unknown>[] {
    this.page = page
    return [
      page.send('Page.enable'),
      page.send('Page.setLifecycleEventsEnabled', { enabled: true }),
    ]
  }

  /** Resolves when the page has loaded and rejects when it can't be. */
  async load(url: string, isSecondTry = false): Promise<void> {
    const load = ++this.lastLoad
    this.loading = true
    this.askedFor = withoutHash(url)
    const finished = new Promise<void>((resolve) => {
      this.onLoaded = resolve
    })
    const page = await this.opened
    if (load !== this.lastLoad) throw new LoadError('ERR_ABORTED', url)
    // A new window is on its way there already, and nobody else will tell of a failure.
    if (!this.url && page.url === url) {
      this.askedFor = undefined
      return finished
    }
    const { errorText, loaderId } = await page.send<{ errorText?: string; loaderId?: string }>(
      'Page.navigate',
      { url },
    )
    if (load !== this.lastLoad) throw new LoadError('ERR_ABORTED', url)
    // A new window's own first page may come in between.
    const isNew = !this.url || this.url === blankPage
    if (errorText === 'net::ERR_ABORTED' && isNew && !isSecondTry) return this.load(url, true)
    if (errorText) return this.fail(new LoadError(errorText, url))
    // Without a loader only the hash has changed.
    if (loaderId) await finished
  }

  reload(): void {
    this.loading = true
    this.askedFor = withoutHash(this.url)
    this.page?.send('Page.reload').catch(() => undefined)
  }

  fail(error: LoadError): never {
    this.loading = false
    this.report(error)
    throw error
  }

  hear(method: string, news: News): void {
    const ofPage = news.frameId === this.page?.id
    if (method === 'Page.frameNavigated') this.onNavigated(news.frame)
    else if (method === 'Fetch.requestPaused') this.onRequest(news, ofPage)
    else if (!ofPage) return
    else if (method === 'Page.frameStartedLoading') this.loading = true
    else if (method === 'Page.frameStoppedLoading') this.loading = false
    else if (method === 'Page.lifecycleEvent') this.onStage(news.name)
    else if (method === 'Page.navigatedWithinDocument') this.onMovedWithin(news.url)
  }

  private onNavigated({ url, unreachableUrl, parentId }: Frame): void {
    if (parentId !== undefined) return
    this.url = unreachableUrl ?? url
    this.unreachable = unreachableUrl !== undefined
    // A load that the desktop process asked for is answered with a better reason.
    if (unreachableUrl && withoutHash(unreachableUrl) !== this.askedFor) {
      this.report(new LoadError('ERR_FAILED', unreachableUrl))
    }
    this.askedFor = undefined
    if (!this.unreachable) this.contents.emit('did-navigate', {}, url, 200, 'OK')
  }

  private onMovedWithin(url: string): void {
    this.url = url
    this.contents.emit('did-navigate-in-page', {}, url, true)
  }

  private onStage(name: string): void {
    if (this.unreachable || !this.url || this.url.startsWith(blankPage)) return
    // A page that shows nothing is ready as well, once it has loaded all that it wants.
    if (name === 'firstContentfulPaint' || name === 'networkIdle') {
      this.contents.emit('painted')
      this.guard()
    }
    if (name === 'load') {
      this.onLoaded?.()
      this.contents.emit('did-finish-load')
    }
  }

  /**
   * Makes Chromium ask before the page goes elsewhere. That slows down all that the page loads, so
   * it waits until there is something that a user could click.
   */
  private guard(): void {
    if (this.guarded || this.contents.listenerCount('will-navigate') === 0) return
    this.guarded = true
    const patterns = [{ resourceType: 'Document' }]
    this.page?.send('Fetch.enable', { patterns }).catch(() => undefined)
  }

  /** A page that wants to go elsewhere by itself may be held back. */
  private onRequest({ requestId, request }: News, ofPage: boolean): void {
    let prevented = false
    if (ofPage && request.url !== this.askedFor) {
      const preventDefault = () => {
        prevented = true
      }
      const details = { url: request.url, isMainFrame: true, isSameDocument: false }
      this.contents.emit('will-navigate', { ...details, preventDefault }, request.url)
    }
    const [method, more] = prevented
      ? ['Fetch.failRequest', { errorReason: 'Aborted' }]
      : ['Fetch.continueRequest', {}]
    this.page?.send(method, { requestId, ...more }).catch(() => undefined)
  }

  private report({ errno, code, url }: LoadError): void {
    this.contents.emit('did-fail-load', {}, errno, code, url, true)
  }
}
