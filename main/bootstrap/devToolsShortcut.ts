import { app, BrowserWindow, type Input, type WebContents } from 'electron'
import { userDataStore } from '../store/UserDataStore'
import { roleOf } from '../windows/openWindows'

/** Looks at every key before the page does. */
export function installDevToolsShortcut(platform: NodeJS.Platform = process.platform): void {
  app.on('web-contents-created', (_event, contents) => {
    contents.on('before-input-event', (event, input) => {
      if (!isDevToolsShortcut(input, platform) || !mayOpenDevTools(contents)) return
      event.preventDefault()
      if (contents.isDevToolsOpened()) contents.closeDevTools()
      else contents.openDevTools({ mode: 'detach' })
    })
  })
}

function isDevToolsShortcut(input: Input, platform: NodeJS.Platform): boolean {
  const { type, key, code, control, shift, alt, meta } = input
  if (type !== 'keyDown') return false
  if (key === 'F12') return true
  const isI = key.toLowerCase() === 'i'
  if (control && shift && !alt && !meta) return isI
  // With Option held, macOS may tell the character that the key types then.
  const isOptionI = isI || code === 'KeyI'
  return platform === 'darwin' && isOptionI && meta && alt && !control && !shift
}

/** In an installed client only developers open them, and only on the main window. */
function mayOpenDevTools(contents: WebContents): boolean {
  if (!app.isPackaged) return true
  const isMainWindow = roleOf(BrowserWindow.fromWebContents(contents)) === 'main'
  return isMainWindow && userDataStore.isActiveUserDevelopment()
}
