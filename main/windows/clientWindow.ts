import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron'
import { loadRoute } from './windowLoad'

/** Opens a page of the client in a new window, which nothing can lead to another page. */
export function openClientPage(
  options: BrowserWindowConstructorOptions,
  route: string,
): BrowserWindow {
  const window = new BrowserWindow(options)
  // A dropped file or a plain link would otherwise take over the window and its bridge. A page may
  // still load itself again.
  window.webContents.on('will-navigate', (event) => {
    if (withoutRoute(event.url) !== withoutRoute(window.webContents.getURL())) {
      event.preventDefault()
    }
  })
  loadRoute(window, route)
  return window
}

const withoutRoute = (address: string) => address.split('#')[0]
