import { type BrowserWindow, screen } from 'electron'
import { preparedRoute } from '@/shared/windowRole'
import { buildMainWindow } from './buildMainWindow'
import { destroyWindow, livingWindow, rememberWindow } from './openWindows'
import { onPageLoadFailure } from './pageLoadFailure'

const currentDisplays = () => JSON.stringify(screen.getAllDisplays())

/** Those that the prepared window was given its place on. */
let displays = ''

/** Loads the main window's page while the user signs in. */
export function prepareMainWindow(platform: NodeJS.Platform): void {
  if (livingWindow('preparedMain') || livingWindow('main')) return
  displays = currentDisplays()
  const window = buildMainWindow(platform, preparedRoute)
  rememberWindow('preparedMain', window)
  const giveUp = () => {
    if (livingWindow('preparedMain') === window) destroyWindow('preparedMain')
  }
  onPageLoadFailure(window, giveUp)
  window.webContents.once('render-process-gone', giveUp)
}

/** None when its page has failed, or when its place may be out of sight by now. */
export function takePreparedMain(): BrowserWindow | null {
  if (displays !== currentDisplays()) destroyWindow('preparedMain')
  return livingWindow('preparedMain')
}
