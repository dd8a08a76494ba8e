/*
 * Checks which address loadRoute opens for a packaged and for an unpackaged client, reading it
 * from a fake window.
 */
import { expect, test, vi } from 'vitest'
import { app, FakeWindow } from '../testing/fakeElectron'
import { loadRoute } from './windowLoad'

vi.mock('electron', () => import('../testing/fakeElectron'))

test.each([
  [
    'an installed client opens its own page, whatever the environment says',
    true,
    /^file:.*#\/auth$/,
  ],
  ['a development run opens the page server', false, /^http:\/\/127\.0\.0\.1:5173\/#\/auth$/],
])('%s', (_case, isPackaged, address) => {
  // Set in both cases: the packaged one has to ignore it.
  vi.stubEnv('VITE_DEV_SERVER_URL', 'http://127.0.0.1:5173/')
  app.isPackaged = isPackaged
  const window = new FakeWindow()
  loadRoute(window as never, '#/auth')
  expect(window.webContents.url).toMatch(address)
})
