/*
 * Checks that a window created once the quit is over is destroyed again.
 */
import { expect, test, vi } from 'vitest'
import { appWindows } from '../AppWindows'
import { fake } from '../testing/fakeElectron'
import { quitHold } from './QuitHold'
import { installWindowOpenRule } from './windowOpening'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

test('a window that opens while all others close keeps no client running', async () => {
  installWindowOpenRule()
  // Set before the window opens, because the rule reads it when the web contents are created.
  quitHold.isOver = true
  const late = fake(appWindows.openAuth())
  // The destruction waits for `setImmediate`, so it can't be seen right after opening.
  await vi.waitFor(() => expect(late.destroyed).toBe(true))
})
