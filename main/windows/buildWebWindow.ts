import { BrowserWindow } from 'electron'
import { createMainLogger } from '../utils/mainLogger'
import { onPageLoadFailure } from './pageLoadFailure'
import { windowOptions } from './windowOptions'

const logger = createMainLogger('应用')

/** An ordinary framed window for a page of the platform; its caller loads the address. */
export function buildWebWindow(): BrowserWindow {
  const window = new BrowserWindow(
    windowOptions('web', {
      width: 1000,
      height: 700,
      minWidth: 480,
      minHeight: 400,
      autoHideMenuBar: true,
    }),
  )
  window.setMenuBarVisibility(false)
  window.removeMenu()
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
  onPageLoadFailure(window, (failure) => logger.error('Web 窗加载失败', { ...failure }))
  window.once('ready-to-show', () => window.show())
  return window
}
