import type { BrowserWindow } from 'electron'
import { windowIpc } from '@/shared/ipc/WindowIpc'
import { push } from '../ipc/broadcast'

/** Tells the window's page its maximized flag each time that it may have changed. */
export function reportMaximized(window: BrowserWindow): void {
  const report = () => {
    if (!window.isDestroyed()) push(window, windowIpc.maximizedChanged, window.isMaximized())
  }
  window.on('maximize', report)
  window.on('unmaximize', report)
  window.on('enter-full-screen', report)
  window.on('leave-full-screen', report)
}
