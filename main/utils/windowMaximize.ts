import type { BrowserWindow } from 'electron'

/** Tells the window's maximized flag each time it may have changed. */
export function onMaximizedChange(
  window: BrowserWindow,
  report: (maximized: boolean) => void,
): void {
  const tell = () => {
    if (!window.isDestroyed()) report(window.isMaximized())
  }
  window.on('maximize', tell)
  window.on('unmaximize', tell)
  window.on('enter-full-screen', tell)
  window.on('leave-full-screen', tell)
}
