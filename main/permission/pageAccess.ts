import { pathToFileURL } from 'node:url'
import { BrowserWindow, session, type WebContents } from 'electron'
import { buildSettings } from '@/shared/buildSettings'
import { startPagePath } from '../utils/appPaths'
import { roleOf } from '../windows/openWindows'

/** What a stranger's page may do too. */
const harmless = ['clipboard-sanitized-write', 'fullscreen', 'pointerLock']

/** By itself the framework lets every page do everything, unasked. */
export function installPageAccess(): void {
  const { defaultSession } = session
  defaultSession.setPermissionRequestHandler((contents, permission, answer, { requestingUrl }) =>
    answer(isGranted(contents, permission, requestingUrl)),
  )
  defaultSession.setPermissionCheckHandler(isGranted)
  // A user's picture may lie at "//computer/share": Windows would sign in there to fetch it, and
  // show that computer the password's hash.
  const { host: ownHost } = pathToFileURL(startPagePath())
  defaultSession.webRequest.onBeforeRequest({ urls: ['file:///*'] }, (request, answer) => {
    const { host } = new URL(request.url)
    answer({ cancel: isClientPage(request.webContents) && host !== '' && host !== ownHost })
  })
}

const isGranted = (contents: WebContents | null, permission: string, address: string) =>
  harmless.includes(permission) ||
  // Activity pages are frames inside the client's own.
  (isClientPage(contents) && URL.parse(address)?.protocol === 'file:') ||
  buildSettings.webPageOrigins.includes(URL.parse(address)?.origin ?? '')

function isClientPage(contents?: WebContents | null): boolean {
  const role = contents ? roleOf(BrowserWindow.fromWebContents(contents)) : null
  return role !== null && role !== 'web'
}
