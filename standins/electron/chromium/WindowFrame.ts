import { isDeepStrictEqual } from 'node:util'
import type { Rectangle } from 'electron'
import { delay } from '@/shared/utils/delay'
import { chromium, hasDisplay } from './chromium'
import type { Target } from './targets'

type FrameState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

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
  private filling?: Promise<void>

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
    if (state !== 'normal' && this.state === state) return
    const isFilling = state === 'maximized' || state === 'fullscreen'
    const comesBack = this.state === 'minimized'
    if (this.state !== 'normal') this.setBounds({ windowState: 'normal' })
    if (!isFilling) this.setBounds({ left: x, top: y, width, height })
    this.state = state
    if (isFilling && comesBack) this.filling = this.fillAgain(state).catch(() => undefined)
    else if (state !== 'normal') this.setBounds({ windowState: state })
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
    const { filling } = this
    // What it looks like on the way there is nobody's wish.
    await filling
    const { left: x, top: y, width, height, windowState } = await this.atRest()
    if (filling !== this.filling) return this.read()
    this.state = windowState
    return { bounds: { x, y, width, height }, state: windowState }
  }

  /** A window manager moves a window about while it shows or hides it. */
  private async atRest(): Promise<ChromiumBounds> {
    const windowId = await this.windowId
    const look = () =>
      chromium.send<{ bounds: ChromiumBounds }>('Browser.getWindowBounds', { windowId })
    let last = (await look()).bounds
    for (;;) {
      await delay(100)
      const { bounds } = await look()
      if (isDeepStrictEqual(bounds, last)) return bounds
      last = bounds
    }
  }

  /** Until the window manager has brought a window back, it can't fill the screen. */
  private async fillAgain(state: FrameState): Promise<void> {
    while ((await this.atRest()).windowState !== state && this.state === state) {
      this.setBounds({ windowState: state })
    }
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
