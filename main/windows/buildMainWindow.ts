import { type BrowserWindow, type Input, screen } from 'electron'
import windowStateKeeper from 'electron-window-state'
import { windowIpc } from '@/shared/ipc/WindowIpc'
import { push } from '../ipc/broadcast'
import { openClientPage } from './clientWindow'
import { fittingSize } from './fittingSize'
import { reportMaximized } from './windowMaximize'
import { framelessOptions } from './windowOptions'
import { windowState } from './windowState'

const usualSize = { width: 1280, height: 800 }

export function buildMainWindow(platform: NodeJS.Platform, route = '/'): BrowserWindow {
  const first = fittingSize(usualSize, [screen.getPrimaryDisplay()])
  // The user may take the window to any of them.
  const smallest = fittingSize(usualSize, screen.getAllDisplays())
  const remembered = windowStateKeeper({
    file: 'main-window-state.json',
    defaultWidth: first.width,
    defaultHeight: first.height,
  })
  const options = framelessOptions('main', platform, {
    x: remembered.x,
    y: remembered.y,
    width: remembered.width,
    height: remembered.height,
    minWidth: smallest.width,
    minHeight: smallest.height,
    resizable: true,
    maximizable: true,
    // Who may open them is decided at each opening.
    webPreferences: { devTools: true },
  })
  const window = openClientPage(options, route)
  // To maximize a window shows it, so that waits until it's shown anyway.
  window.once('show', () => remembered.manage(window))
  reportMaximized(window)
  reportState(window)
  followDisplays(window)
  if (platform === 'darwin') minimizeOnCloseKey(window)
  return window
}

function reportState(window: BrowserWindow): void {
  const report = () => {
    if (!window.isDestroyed()) push(window, windowIpc.stateChanged, windowState(window))
  }
  window.on('focus', report)
  window.on('blur', report)
  window.on('minimize', report)
  window.on('restore', report)
  window.on('show', report)
  window.on('hide', report)
}

/** Whoever takes the notebook from its desk leaves the large screen behind. */
function followDisplays(window: BrowserWindow): void {
  const refit = () => {
    const smallest = fittingSize(usualSize, screen.getAllDisplays())
    window.setMinimumSize(smallest.width, smallest.height)
    if (window.isMaximized() || window.isFullScreen()) return
    const bounds = window.getBounds()
    const display = screen.getDisplayMatching(bounds)
    const { width, height } = fittingSize(bounds, [display])
    if (width === bounds.width && height === bounds.height) return
    const { workArea } = display
    const x = Math.min(Math.max(bounds.x, workArea.x), workArea.x + workArea.width - width)
    const y = Math.min(Math.max(bounds.y, workArea.y), workArea.y + workArea.height - height)
    window.setBounds({ x, y, width, height })
  }
  window.on('unmaximize', refit)
  window.on('leave-full-screen', refit)
  screen.on('display-removed', refit)
  screen.on('display-metrics-changed', refit)
  window.once('closed', () => {
    screen.off('display-removed', refit)
    screen.off('display-metrics-changed', refit)
  })
}

function minimizeOnCloseKey(window: BrowserWindow): void {
  window.webContents.on('before-input-event', (event, input) => {
    if (!isCloseKey(input)) return
    event.preventDefault()
    window.minimize()
  })
}

const isCloseKey = ({ type, key, meta, alt, shift, control }: Input) =>
  type === 'keyDown' && key.toLowerCase() === 'w' && meta && !alt && !shift && !control
