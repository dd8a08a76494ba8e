import { app, type BrowserWindow } from 'electron'
import { startPagePath } from '../utils/appPaths'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('应用')

/** Opens the client's page at a route, written with or without a leading "#" or "#/". */
export function loadRoute(window: BrowserWindow, route: string): void {
  const path = route.replace(/^#?\/?/, '')
  // Whatever page opens here gets the bridge with the session's token.
  const pageServer = app.isPackaged ? undefined : process.env.VITE_DEV_SERVER_URL
  const loading = pageServer
    ? window.loadURL(`${pageServer.replace(/\/$/, '')}/#/${path}`)
    : window.loadFile(startPagePath(), { hash: `/${path}` })
  loading.catch((error) => {
    if (!window.isDestroyed()) logger.error('页面加载失败', { route: `/${path}`, error })
  })
}
