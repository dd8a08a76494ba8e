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
 * The window that Chromium draws around a page. Without a display only its size means anything; all
 * the rest is kept by `BrowserWindow` alone.
 */
export class WindowFrame {
  private readonly windowId: Promise<number>
  private state: FrameState = 'normal'

  constructor(private readonly page: Promise<Target>) {
    this.windowId = page.then(async ({ id }) => {
      const of = { targetId: id }
      return (await chromium.send<{ windowId: number }>('Browser.getWindowForTarget', of)).windowId
    })
    // A hidden page has none.
    this.windowId.catch(() => undefined)
  }

  /** Takes the bounds that the window has, or will have again, when it's neither large nor hidden. */
  arrange({ x, y, width, height }: Rectangle, state: FrameState): void {
    if (!hasDisplay) {
      // Chromium counts bars of its own, which nobody sees, into a window's height.
      this.command('Browser.setContentsSize', { width, height })
      return
    }
    if (state === 'minimized' && this.state === state) return
    if (this.state !== 'normal') this.setBounds({ windowState: 'normal' })
    const isFilling = state === 'maximized' || state === 'fullscreen'
    if (!isFilling) this.setBounds({ left: x, top: y, width, height })
    if (state !== 'normal') this.setBounds({ windowState: state })
    this.state = state
    // Pages work on while nobody sees them, which Chromium allows only to one that has the focus.
    const enabled = state === 'minimized'
    this.page
      .then((page) => page.send('Emulation.setFocusEmulationEnabled', { enabled }))
      .catch(() => undefined)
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
    const { left: x, top: y, width, height, windowState } = bounds
    this.state = windowState
    return { bounds: { x, y, width, height }, state: windowState }
  }

  private setBounds(bounds: Partial<ChromiumBounds>): void {
    this.command('Browser.setWindowBounds', { bounds })
  }

  private command(method: string, parameters: Record<string, unknown>): void {
    this.windowId
      .then((windowId) => chromium.send(method, { windowId, ...parameters }))
      .catch(() => undefined)
  }
}
