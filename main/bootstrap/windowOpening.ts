import { app, BrowserWindow } from 'electron'
import { pageSettings } from '../windows/windowOptions'
import { quitHold } from './QuitHold'

const withoutHash = (address: string) => address.replace(/#.*/, '')

/**
 * A window that a page opens counts as an outside page: it gets the web-page bridge alone. With that
 * a second client, as a Ctrl+click on a link would open it, can do nothing.
 */
export function installWindowOpenRule(): void {
  app.on('web-contents-created', (_event, contents) => {
    // With one that opens while all others close, the client would never end.
    if (quitHold.isOver) setImmediate(() => BrowserWindow.fromWebContents(contents)?.destroy())
    contents.setWindowOpenHandler(({ url }) =>
      withoutHash(url) === withoutHash(contents.getURL())
        ? { action: 'deny' }
        : {
            action: 'allow',
            overrideBrowserWindowOptions: {
              autoHideMenuBar: true,
              webPreferences: pageSettings('web'),
            },
          },
    )
    contents.on('did-create-window', (window) => window.removeMenu())
    // One page that asks whether to leave it would keep the whole client from quitting.
    contents.on('will-prevent-unload', (event) => event.preventDefault())
  })
}
