/*
 * Stands in for the default session: it runs downloads and decides what a page may capture of the
 * display. A download is announced through will-download, where listeners set the path or prevent
 * it; after that the item fetches the file, reports progress with updated and ends with done.
 * Capture requests go to the one handler that is set, whose answer settles the page's promise.
 */
import { EventEmitter } from 'node:events'
import { createWriteStream } from 'node:fs'
import { rm } from 'node:fs/promises'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type * as Electron from 'electron'

type DisplayMediaHandler = (
  request: Electron.DisplayMediaRequestHandlerHandlerRequest,
  answer: (streams: Electron.Streams | null) => void,
) => void

class DownloadItem extends EventEmitter {
  private readonly abort = new AbortController()
  private savePath = ''
  private received = 0
  private total = 0
  private state: 'progressing' | 'completed' | 'cancelled' | 'interrupted' = 'progressing'

  constructor(private readonly url: string) {
    super()
  }

  getReceivedBytes = () => this.received
  getTotalBytes = () => this.total

  setSavePath(path: string): void {
    this.savePath = path
  }

  cancel(): void {
    // Set before the abort, so that the catch in run finds the state already changed and doesn't
    // call it interrupted.
    this.state = 'cancelled'
    this.abort.abort()
  }

  async run(): Promise<void> {
    try {
      const { signal } = this.abort
      const response = await fetch(this.url, { signal })
      if (!response.ok || !response.body) throw new Error(`HTTP ${response.status}`)
      // Stays 0 when the server names no length, so a total of 0 means unknown.
      this.total = Number(response.headers.get('content-length') ?? 0)
      // Counts the pieces on their way to the file; the pipeline below is attached in the same
      // tick, before any piece flows.
      const counted = Readable.fromWeb(response.body as never).on('data', (piece: Buffer) => {
        this.received += piece.length
        this.emit('updated', {}, 'progressing')
      })
      await pipeline(counted, createWriteStream(this.savePath), { signal })
      this.state = 'completed'
    } catch {
      if (this.state === 'progressing') this.state = 'interrupted'
      // Removes what was written so far; force keeps a file that was never created from raising
      // another error.
      await rm(this.savePath, { force: true })
    }
    // Reached on success, failure and cancelling alike, so listeners can rely on it for the end.
    this.emit('done', {}, this.state)
  }
}

class Session extends EventEmitter {
  /** The client's pages come over HTTP here, and Chromium lets no such page load a file. */
  readonly webRequest = { onBeforeRequest(): void {} }

  private displayMediaHandler: DisplayMediaHandler | null = null

  /** Chromium asks the user itself what an outside page may do. */
  setPermissionRequestHandler(): void {}
  setPermissionCheckHandler(): void {}

  setDisplayMediaRequestHandler(handler: DisplayMediaHandler | null): void {
    this.displayMediaHandler = handler
  }

  /** What the page may capture of the display; without a handler no page may. */
  chooseDisplayMedia(frame: Electron.WebFrameMain | null): Promise<Electron.Streams | null> {
    return new Promise((resolve) => {
      const request = {
        frame,
        securityOrigin: frame?.origin ?? '',
        videoRequested: true,
        audioRequested: true,
        userGesture: true,
      }
      const answer = (streams: Electron.Streams | null) => {
        // Resolved before the throw below: the page gets its refusal, and the error goes to the
        // handler that answered without video.
        resolve(streams?.video ? streams : null)
        if (streams && !streams.video) {
          throw new TypeError('Video was requested, but no video stream was provided')
        }
      }
      if (this.displayMediaHandler) this.displayMediaHandler(request, answer)
      else resolve(null)
    })
  }

  /** Listeners say where the file goes before the download begins. */
  download(url: string, contents: unknown): void {
    const item = new DownloadItem(url)
    let prevented = false
    // Listeners run synchronously inside emit, so the path and any refusal are settled before the
    // next line. A path set later, after an await, comes too late to be counted on.
    this.emit('will-download', { preventDefault: () => (prevented = true) }, item, contents)
    if (!prevented) item.run()
  }
}

export const session = { defaultSession: new Session() }
