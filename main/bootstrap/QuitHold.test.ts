import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { appIpc } from '@/shared/ipc/AppIpc'
import { appWindows } from '../AppWindows'
import { globalHotkeyService } from '../shortcut/GlobalHotkeyService'
import { app, FakeWindow, fake, Notification, received } from '../testing/fakeElectron'
import { noteSending } from '../windows/messagesOnTheWay'
import { livingWindow } from '../windows/openWindows'
import { quitCleanup } from '../windows/QuitCleanup'
import { QuitHold } from './QuitHold'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

let quitHold: QuitHold
const stopHotkey = vi.spyOn(globalHotkeyService, 'shutdownForQuit')

beforeEach(() => {
  vi.useFakeTimers()
  quitHold = new QuitHold()
  app.quit.mockReset()
  stopHotkey.mockReset().mockResolvedValue()
})
afterEach(() => {
  for (const window of FakeWindow.all) window.close()
  vi.useRealTimers()
})

/** Asks to quit; true when the request passes. */
function requestQuit(): boolean {
  const preventDefault = vi.fn()
  quitHold.onBeforeQuit({ preventDefault } as never)
  return preventDefault.mock.calls.length === 0
}

function openMain(): FakeWindow {
  void appWindows.openMainAndCloseAuth()
  const main = fake(livingWindow('main'))
  main.emit('ready-to-show')
  return main
}

const requestId = (main: FakeWindow) =>
  (received(main, appIpc.beforeQuitCleanup)[0] as { requestId: string }).requestId

test.each<[string, number, (main: FakeWindow) => void]>([
  ['the main window answers', 0, (main) => answer({ requestId: requestId(main), ok: true })],
  ['its clean-up fails', 0, (main) => answer({ requestId: requestId(main), ok: false })],
  [
    'its page has loaded and answers',
    0,
    (main) => {
      main.webContents.send.mockClear()
      main.webContents.emit('did-finish-load')
      answer({ requestId: requestId(main), ok: true })
    },
  ],
  ['it has ended', 0, (main) => main.destroy()],
  ['its page stays silent', 12_000, () => {}],
  ['an answer to another request comes', 12_000, () => answer({ requestId: 'other', ok: true })],
])('a held quit goes on when %s', async (_case, after, happen) => {
  const main = openMain()
  expect(requestQuit()).toBe(false)
  happen(main)
  if (after > 0) await vi.advanceTimersByTimeAsync(after - 1)
  expect(app.quit).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(app.quit).toHaveBeenCalledOnce()
  expect(requestQuit()).toBe(true)
  expect(stopHotkey).toHaveBeenCalledOnce()
})

const answer = (record: { requestId: string; ok: boolean }) => quitCleanup.complete(record)

test.each<[string, () => void]>([
  ['there is no main window', () => {}],
  [
    'its page can not be told',
    () =>
      openMain().webContents.send.mockImplementation(() => {
        throw new Error('gone')
      }),
  ],
  ['the keyboard hook does not stop', () => stopHotkey.mockRejectedValue(new Error('stuck'))],
])('a held quit goes on at once when %s', async (_case, prepare) => {
  prepare()
  expect(requestQuit()).toBe(false)
  await vi.advanceTimersByTimeAsync(0)
  expect(app.quit).toHaveBeenCalledOnce()
})

test('the quit waits for the keyboard hook too, but a second request does not', async () => {
  let stopped = () => {}
  stopHotkey.mockReturnValue(new Promise((resolve) => (stopped = resolve)))
  expect(requestQuit()).toBe(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(app.quit).not.toHaveBeenCalled()
  expect(requestQuit()).toBe(true)
  stopped()
  await vi.advanceTimersByTimeAsync(0)
  expect(app.quit).toHaveBeenCalledOnce()
})

test('a message window in front takes the request for itself until the clean-up has begun', () => {
  const openInFront = () => {
    const message = fake(appWindows.openMessageWindow())
    message.focus()
    return message
  }
  const message = openInFront()
  expect([requestQuit(), message.destroyed, quitHold.held]).toEqual([false, true, false])
  expect([requestQuit(), quitHold.held]).toEqual([false, true])
  openInFront()
  expect([requestQuit(), quitHold.isOver]).toEqual([true, true])
})

test('a message window whose page hangs while it sends holds up no second request for long', async () => {
  const message = fake(appWindows.openMessageWindow())
  message.focus()
  noteSending(message as never, true)
  expect([requestQuit(), message.destroyed, message.minimized]).toEqual([false, false, true])
  requestQuit()
  await vi.advanceTimersByTimeAsync(30_100)
  expect(quitHold.held).toBe(true)
  message.destroy()
})

test('it stays in nobody’s way when an installer waits for the client to end', () => {
  quitHold.quitForGood()
  appWindows.openMessageWindow().focus()
  expect([requestQuit(), quitHold.held]).toEqual([false, true])
  expect(requestQuit()).toBe(true)
})

test.each<[string, (main: FakeWindow) => unknown]>([
  ['they have arrived', (main) => noteSending(main as never, false)],
  ['their window is gone', (main) => main.destroy()],
  ['half a minute has passed', () => vi.advanceTimersByTimeAsync(10_000)],
  ['the user asks once more', () => requestQuit()],
  ['the system shuts down', () => quitHold.onSessionEnd({ preventDefault() {} } as never)],
])('the clean-up waits for messages on their way until %s', async (_case, happen) => {
  app.quit.mockImplementation(requestQuit)
  const main = openMain()
  noteSending(main as never, true)
  Notification.shown.length = 0
  expect(requestQuit()).toBe(false)
  await vi.advanceTimersByTimeAsync(20_000)
  expect([quitHold.held, Notification.shown.length]).toEqual([false, 1])
  await happen(main)
  await vi.advanceTimersByTimeAsync(100)
  expect(quitHold.held).toBe(true)
})
