/*
 * Tests installPageAccess by taking the handlers it sets on the fake default session and calling
 * them directly: the permission request, the permission check and the filter that runs before a
 * load. The main window, a web window on a foreign address and a bare window in the role of one
 * that a page opened act as callers.
 */
import { expect, test, vi } from 'vitest'
import { buildSettings } from '@/shared/buildSettings'
import { appWindows } from '../AppWindows'
import { FakeWindow, fake, session } from '../testing/fakeElectron'
import { livingWindow } from '../windows/openWindows'
import { installPageAccess } from './pageAccess'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

const stranger = 'https://stranger.example/page'
/**
 * The first configured origin, from which the cases build both a page of the platform and a
 * foreign host that merely begins alike.
 */
const [platform = ''] = buildSettings.webPageOrigins

installPageAccess()
const { defaultSession } = session
const [request] = defaultSession.setPermissionRequestHandler.mock.lastCall ?? []
const [check] = defaultSession.setPermissionCheckHandler.mock.lastCall ?? []
const [, load] = defaultSession.webRequest.onBeforeRequest.mock.lastCall ?? []

void appWindows.openMainAndCloseAuth()
const main = fake(livingWindow('main')).webContents
const web = fake(appWindows.openWebWindow(stranger)).webContents
const opened = new FakeWindow().webContents

// Comparing only the start of an address would grant the lookalike host, so the origin has to
// match as a whole. Fullscreen is the one permission that a stranger gets in these cases.
test.each([
  ['the main window', 'media', main, 'file:///', true],
  ['a stranger in a frame of the main window', 'openExternal', main, stranger, false],
  ['a stranger in the web window', 'media', web, stranger, false],
  ['a stranger in a window that a page opened', 'geolocation', opened, stranger, false],
  ['a stranger with a link to another program', 'openExternal', web, stranger, false],
  ['a stranger whose name begins like ours', 'media', web, `${platform}.example/`, false],
  ['a stranger with a film', 'fullscreen', web, stranger, true],
  ["the platform's own page", 'media', web, `${platform}/pages/vip`, true],
  ['nobody in particular', 'notifications', null, stranger, false],
])('%s asks for %s', (_who, permission, contents, address, granted) => {
  const answer = vi.fn()
  // The row without contents runs through the check alone; for the others, request and check must
  // agree.
  if (contents) {
    request?.(contents, permission, answer, { requestingUrl: address })
    expect(answer).toHaveBeenCalledExactlyOnceWith(granted)
  }
  expect(check?.(contents, permission, address)).toBe(granted)
})

// A cancel of true keeps the load back. The same kind of address, a file on a named host, is
// stopped in the main window and let through in the web window.
test.each([
  ["the client's own picture", main, 'file:///C:/client/logo.png', false],
  ["an avatar on a stranger's computer", main, 'file://stranger.example/share/a.png', true],
  ['a local page of the web window', web, 'file://server/share/notice.png', false],
])('%s is loaded or kept back', (_what, webContents, url, cancel) => {
  const answer = vi.fn()
  load?.({ url, webContents }, answer)
  expect(answer).toHaveBeenCalledExactlyOnceWith({ cancel })
})
