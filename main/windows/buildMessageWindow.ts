import { type BrowserWindow, screen } from 'electron'
import windowStateKeeper from 'electron-window-state'
import { openClientPage } from './clientWindow'
import { fittingSize } from './fittingSize'
import { reportMaximized } from './windowMaximize'
import { framelessOptions } from './windowOptions'

const usualSize = { width: 1180, height: 760 }

/** Keeps its place on the screen, never its size. */
export function buildMessageWindow(platform: NodeJS.Platform): BrowserWindow {
  const { width, height } = fittingSize(usualSize, [screen.getPrimaryDisplay()])
  const remembered = windowStateKeeper({
    file: 'message-window-state.json',
    defaultWidth: width,
    defaultHeight: height,
  })
  const options = framelessOptions('message', platform, {
    x: remembered.x,
    y: remembered.y,
    width,
    height,
    minWidth: width,
    minHeight: height,
    maxWidth: width,
    maxHeight: height,
    resizable: false,
    maximizable: false,
    fullscreenable: false,
  })
  const window = openClientPage(options, '/message')
  remembered.manage(window)
  reportMaximized(window)
  return window
}
