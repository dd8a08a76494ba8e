import type { BrowserWindow } from 'electron'
import { windowIpc } from '../../shared/ipc/WindowIpc'
import { push } from '../ipc/broadcast'
import { onMaximizedChange } from '../utils/windowMaximize'
import { openClientPage } from './clientWindow'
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
  onMaximizedChange(window, (maximized) => push(window, windowIpc.maximizedChanged, maximized))
  return window
}
