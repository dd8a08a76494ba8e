import { app, type BrowserWindow, shell } from 'electron'
import { appIpc, type BootstrapInfo } from '@/shared/ipc/AppIpc'
import { authIpc } from '@/shared/ipc/AuthIpc'
import { appWindows } from '../AppWindows'
import { authTokenStore } from '../auth/AuthTokenStore'
import { broadcastSession } from '../auth/sessionBroadcast'
import { copyRemoteImage, readRemoteBytes, saveRemoteImageWithDialog } from '../files/remoteFiles'
import { noteSending } from '../windows/messagesOnTheWay'
import { livingWindow, roleOf } from '../windows/openWindows'
import { quitCleanup } from '../windows/QuitCleanup'
import { push } from './broadcast'
import { hear, serve, serveSync } from './serve'

const rolesToldByName = ['auth', 'imHost', 'floating', 'web']

export function registerAppIpc(): void {
  registerServices()
  registerSession()
}

function registerServices(): void {
  serveSync(appIpc.bootstrap, bootstrapInfo)
  serve(appIpc.openExternal, openExternal)
  serve(appIpc.saveRemoteImage, saveRemoteImageWithDialog)
  serve(appIpc.copyRemoteImage, copyRemoteImage)
  serve(appIpc.readRemoteBytes, readRemoteBytes)
  hear(appIpc.sending, (isSending, caller) => noteSending(caller, isSending))
  hear(appIpc.beforeQuitCleanupDone, (answer) => quitCleanup.complete(answer))
}

function registerSession(): void {
  serveSync(authIpc.getSession, (caller) => {
    const role = roleOf(caller)
    // An outside page learns the token through the web-page bridge or not at all.
    return { token: role && role !== 'web' ? authTokenStore.getToken() : null }
  })
  serve(authIpc.setSession, ({ token }) => {
    // The system may have closed the main window only, and its user never signed out.
    appWindows.endSession()
    authTokenStore.setToken(token)
    broadcastSession()
  })
  serve(authIpc.logout, () => {
    authTokenStore.clear()
    broadcastSession()
  })
  serve(authIpc.tellSessionLost, () => push(livingWindow('main'), authIpc.sessionLost))
  serve(authIpc.enterMain, () => {
    if (!authTokenStore.getToken()) throw new Error('missing auth session')
    broadcastSession()
    return appWindows.openMainAndCloseAuth()
  })
  serve(authIpc.returnToAuth, () => {
    broadcastSession()
    appWindows.returnToAuth()
  })
}

function bootstrapInfo(caller: BrowserWindow | null): BootstrapInfo {
  const role = roleOf(caller)
  return {
    userDataPath: app.getPath('userData'),
    windowRole: role && rolesToldByName.includes(role) ? role : 'main',
    buildInfo: { version: app.getVersion(), platform: process.platform, arch: process.arch },
  }
}

async function openExternal(url: unknown): Promise<boolean> {
  const address = typeof url === 'string' ? url.trim() : ''
  if (!/^https?:\/\//i.test(address)) return false
  await shell.openExternal(address)
  return true
}
