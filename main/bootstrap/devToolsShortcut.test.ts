/*
 * Sends made-up key events to fake windows and checks which of them open the developer tools and
 * stay hidden from the page. The shortcut is installed once, before any window exists, because it
 * hooks into web contents as they are created. `press` plays one key and returns whether it was
 * swallowed. The two tests set whether the client counts as packaged and whether its user counts
 * as a developer.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { appWindows } from '../AppWindows'
import { userDataStore } from '../store/UserDataStore'
import { app, FakeWindow, fake } from '../testing/fakeElectron'
import { livingWindow } from '../windows/openWindows'
import { installDevToolsShortcut } from './devToolsShortcut'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

// The platform is fixed so that the Option combinations match on whatever system runs the tests.
installDevToolsShortcut('darwin')
const isDeveloper = vi.spyOn(userDataStore, 'isActiveUserDevelopment')

// Windows and the packaged flag outlive a test; the second test relies on the flag being true
// again.
afterEach(() => {
  for (const window of FakeWindow.all) window.close()
  app.isPackaged = true
})

/** `press(window, 'Control+Shift+I')`; true when the page doesn't see the key. */
function press(window: FakeWindow, combination: string, type = 'keyDown'): boolean {
  // The last part is the key and the others are held: 'Control+Shift+I' gives key 'I' with control
  // and shift true. Only 'ˆ' gets the code 'KeyI', so that case can match by the physical key
  // alone.
  const keys = combination.split('+')
  const held = (name: string) => keys.includes(name)
  const event = { preventDefault: vi.fn() }
  window.webContents.emit('before-input-event', event, {
    type,
    key: keys.at(-1),
    code: keys.at(-1) === 'ˆ' ? 'KeyI' : '',
    control: held('Control'),
    shift: held('Shift'),
    alt: held('Alt'),
    meta: held('Meta'),
  })
  const swallowed = event.preventDefault.mock.calls.length > 0
  // Swallowing and opening must go together. The count is cleared afterwards, as the same window
  // may be pressed again.
  expect(window.webContents.openDevTools).toHaveBeenCalledTimes(swallowed ? 1 : 0)
  window.webContents.openDevTools.mockClear()
  return swallowed
}

test.each([
  ['F12', true],
  ['Control+Alt+F12', true],
  ['Control+Shift+I', true],
  ['Control+Shift+i', true],
  ['Control+Shift+Alt+I', false],
  ['Control+I', false],
  ['Meta+Alt+i', true],
  ['Meta+Alt+ˆ', true],
  ['Alt+ˆ', false],
  ['Meta+Alt+Shift+I', false],
  ['I', false],
])('%s opens the developer tools: %s', (combination, opens) => {
  const auth = fake(appWindows.openAuth())
  app.isPackaged = false
  expect(press(auth, combination)).toBe(opens)
  expect(press(auth, combination, 'keyUp')).toBe(false)
})

test('in an installed client they open for developers, on the main window alone', () => {
  void appWindows.openMainAndCloseAuth()
  const main = fake(livingWindow('main'))
  const message = fake(appWindows.openMessageWindow())
  isDeveloper.mockReturnValue(false)
  expect([press(main, 'F12'), press(message, 'F12')]).toEqual([false, false])
  isDeveloper.mockReturnValue(true)
  expect([press(main, 'F12'), press(message, 'F12')]).toEqual([true, false])
})
