import type { BrowserWindow } from 'electron'
import { openClientPage } from './clientWindow'
import { reportMaximized } from './windowMaximize'
import { framelessOptions } from './windowOptions'

export function buildAuthWindow(platform: NodeJS.Platform): BrowserWindow {
  const options = framelessOptions('auth', platform, {
    width: 920,
    height: 460,
    minWidth: 920,
    minHeight: 460,
    maxWidth: 920,
    maxHeight: 460,
    center: true,
    resizable: false,
    maximizable: false,
    fullscreenable: false,
  })
  const window = openClientPage(options, '/auth')
  reportMaximized(window)
  return window
}
