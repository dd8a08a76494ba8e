import type { Rectangle } from 'electron'
import { chromium, hasDisplay } from './chromium'
import type { Target } from './targets'

export type FrameState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

interface ChromiumBounds {
  left: number
  top: number
  width: number
  height: number
  windowState: FrameState
}

/**
 * The window that Chromium draws around a page. Without a display only its size means anything; the
 * rest is kept by `BrowserWindow` alone.
 */
export class WindowFrame {
  private readonly windowId: Promise<number>

  constructor(private readonly page: Promise<Target>) {
    this.windowId = page.then(async ({ id }) => {
      const of = { targetId: id }
      return (await chromium.send<{ windowId: number }>('Browser.getWindowForTarget', of)).windowId
    })
    // A hidden page has none.
    this.windowId.catch(() => undefined)
  }

  place({ x, y, width, height }: Rectangle): void {
    // Without a display Chromium counts bars of its own into a window's height.
    if (!hasDisplay) this.command('Browser.setContentsSize', { width, height })
    else this.command('Browser.setWindowBounds', { bounds: { left: x, top: y, width, height } })
  }

  turn(windowState: FrameState): void {
    if (hasDisplay) this.command('Browser.setWindowBounds', { bounds: { windowState } })
  }

  raise(): void {
    if (hasDisplay) this.page.then((page) => page.send('Page.bringToFront')).catch(() => undefined)
  }

  /** Where the user has left the window. */
  async read(): Promise<{ bounds: Rectangle; state: FrameState }> {
    const windowId = await this.windowId
    const { bounds } = await chromium.send<{ bounds: ChromiumBounds }>('Browser.getWindowBounds', {
      windowId,
    })
    const { left: x, top: y, width, height, windowState: state } = bounds
    return { bounds: { x, y, width, height }, state }
  }

  private command(method: string, parameters: Record<string, unknown>): void {
    this.windowId
      .then((windowId) => chromium.send(method, { windowId, ...parameters }))
      .catch(() => undefined)
  }
}
