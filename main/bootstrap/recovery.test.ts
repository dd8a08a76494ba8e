/*
 * Lets fake pages crash, navigate, hang and close, and checks what is loaded or opened again and
 * after what pause. Page recovery is installed once for all tests, before the first window, and
 * reports to the shared `onPageGone`. Fake timers stand in for the clock, so minutes of waiting
 * pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { appWindows } from '../AppWindows'
import { FakeWindow, fake } from '../testing/fakeElectron'
import { isSending, noteSending } from '../windows/messagesOnTheWay'
import { livingWindow } from '../windows/openWindows'
import { quitHold } from './QuitHold'
import { installPageRecovery, keepImHost } from './recovery'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

const onPageGone = vi.fn()
installPageRecovery(onPageGone)

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  quitHold.held = true
  for (const window of FakeWindow.all) window.close()
  quitHold.held = false
  // Timers still waiting on the fake clock are dropped here and can't reach into the next test.
  vi.useRealTimers()
})

test('a page that keeps dying is loaded again after longer and longer pauses', () => {
  const { webContents } = fake(appWindows.openAuth())
  // Crashes the page and moves the clock in steps of 100 ms until the reload, so a pause is
  // measured to the next full 100.
  const pauseOfNextLoad = () => {
    webContents.reload.mockClear()
    webContents.emit('render-process-gone', {}, { reason: 'crashed' })
    const start = Date.now()
    while (webContents.reload.mock.calls.length === 0) vi.advanceTimersByTime(100)
    return Date.now() - start
  }
  // The pause doubles from 200 and reaches 51,200 at the ninth crash; the tenth would be 102,400
  // and is held at 60,000.
  const pauses = Array.from({ length: 12 }, pauseOfNextLoad)
  expect(pauses.slice(0, 3)).toEqual([200, 400, 800])
  expect(pauses.at(-1)).toBe(60_000)
  expect(onPageGone).toHaveBeenCalledWith('auth')
  // More than 120,000 ms without trouble makes the pause short again.
  vi.advanceTimersByTime(600_000)
  expect(pauseOfNextLoad()).toBe(200)
})

test('another document in the main window counts as the death of the one before', () => {
  onPageGone.mockClear()
  void appWindows.openMainAndCloseAuth()
  fake(livingWindow('main')).webContents.emit('did-navigate', {})
  expect(onPageGone).toHaveBeenCalledWith('main')
})

test('the messaging host comes back from a failed load and from its end, but not in a quit', () => {
  keepImHost()
  const host = fake(livingWindow('imHost'))
  // An aborted load is no failure, so even 1000 ms, five times the first pause, brings no reload.
  host.webContents.emit('did-fail-load', {}, -3, 'ERR_ABORTED', 'x', true)
  vi.advanceTimersByTime(1000)
  expect(host.webContents.reload).not.toHaveBeenCalled()
  host.webContents.emit('did-fail-load', {}, -6, 'ERR_FILE_NOT_FOUND', 'x', true)
  vi.advanceTimersByTime(1000)
  expect(host.webContents.reload).toHaveBeenCalledOnce()

  host.close()
  vi.advanceTimersByTime(1000)
  const next = fake(livingWindow('imHost'))
  // The flag is read when the reopening timer fires, and 100,000 ms is longer than the longest
  // pause.
  quitHold.held = true
  next.close()
  vi.advanceTimersByTime(100_000)
  expect(livingWindow('imHost')).toBeNull()
})

test.each([
  ['render-process-gone', { reason: 'crashed' }],
  ['did-navigate', ''],
  ['unresponsive', ''],
])('nobody waits for a page that sends no more (%s)', (end, detail) => {
  // Each of the three events must clear the mark set here by itself.
  const message = appWindows.openMessageWindow()
  noteSending(message, true)
  fake(message).webContents.emit(end, {}, detail)
  expect(isSending(message)).toBe(false)
})
