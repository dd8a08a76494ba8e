/*
 * Drives the window and floating channels against a fake Electron. The handlers are registered
 * once, calls are made as if from a given window, and the effects are read from the fake windows,
 * the fake app and the messages that a window received. Each test starts with a newly opened main
 * and message window, and all windows are closed after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { floatingIpc } from '@/shared/ipc/FloatingIpc'
import { windowIpc } from '@/shared/ipc/WindowIpc'
import { appWindows } from '../AppWindows'
import { app, callFrom, FakeWindow, fake, Notification, received } from '../testing/fakeElectron'
import { livingWindow } from '../windows/openWindows'
import { registerFloatingIpc } from './registerFloatingIpc'
import { registerWindowIpc } from './registerWindowIpc'

// Vitest hoists these mocks above the imports, so the modules under test load the fakes.
vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

registerWindowIpc()
registerFloatingIpc()
let main: FakeWindow
let message: FakeWindow

beforeEach(() => {
  // The result isn't awaited; the next line relies on the main window being there as soon as the
  // call returns.
  void appWindows.openMainAndCloseAuth()
  main = fake(livingWindow('main'))
  message = fake(appWindows.openMessageWindow())
})
afterEach(() => {
  for (const window of FakeWindow.all) window.close()
})

test('the close button of the message window closes it, that of the main window quits', async () => {
  await callFrom(message, windowIpc.close)
  expect([message.destroyed, app.quit.mock.calls.length]).toEqual([true, 0])
  await callFrom(main, windowIpc.close)
  // The fake quit ends nothing, so the main window still stands and only the call is counted.
  expect([main.destroyed, app.quit.mock.calls.length]).toEqual([false, 1])
})

test('the task bar flashes for a main window that is behind', async () => {
  const flash = (active: unknown) => callFrom(message, windowIpc.flashMain, { active })
  message.focus()
  await flash(true)
  main.focus()
  // While the main window has focus, neither true nor 'yes' leads to a flash, but false still gets
  // through. With the earlier call from behind, that leaves [true] and [false].
  for (const active of [true, 'yes', false]) await flash(active)
  expect(main.flashFrame.mock.calls).toEqual([[true], [false]])
})

test('another window leads the main one to a route', async () => {
  main.minimized = true
  await callFrom(message, windowIpc.navigateMain, { hash: ' /orders ' })
  await callFrom(message, windowIpc.navigateMain, { hash: '#/orders' })
  // Blanks are trimmed and a missing '#' is added, so both calls deliver the same route.
  expect(received(main, windowIpc.mainNavigate)).toEqual(Array(2).fill({ hash: '#/orders' }))
  expect([main.minimized, main.focused]).toEqual([false, true])
})

test('a chat is for the message window alone', async () => {
  await callFrom(main, windowIpc.openMessageWindow, {
    chat: { kind: 'group', im_group_id: ' group123 ', name: ' ', memberCount: 0 },
  })
  // A chat can be taken once. The main window's attempt yields null without using it up.
  const take = (window: FakeWindow) => callFrom(window, windowIpc.consumePendingMessageChat)
  expect(await take(main)).toBeNull()
  // The id loses its blanks and its 'group' prefix; the blank name and the count of 0 are left
  // out.
  expect(await take(message)).toEqual({ kind: 'group', im_group_id: '123' })
  expect(await take(message)).toBeNull()
})

// Each row is a chat as sent and as taken. A system chat needs a user id and gets a default name,
// a 'group' with only a user id turns into a 'user' chat, and an unknown kind or a bare 'GROUP'
// leaves nothing to take.
test.each([
  [
    { kind: 'system', im_user_id: ' admin ' },
    { kind: 'system', im_user_id: 'admin', name: '系统通知' },
  ],
  [{ kind: 'system', im_group_id: '1' }, null],
  [
    { kind: 'group', im_user_id: 't_1', uid: 1 },
    { kind: 'user', im_user_id: 't_1', uid: 1 },
  ],
  [{ kind: 'unknown', im_user_id: 't_1' }, null],
  [{ im_group_id: 'GROUP' }, null],
])('the chat %o is %o', async (chat, target) => {
  await callFrom(main, windowIpc.openMessageWindow, { chat })
  expect(await callFrom(message, windowIpc.consumePendingMessageChat)).toEqual(target)
})

test('a click on a notification presents the main window', async () => {
  const notify = () => callFrom(main, windowIpc.showNotification, { title: ' 新订单 ', body: '3' })
  expect(await notify()).toEqual({ success: true })
  const [shown] = Notification.shown
  expect(shown?.content).toEqual({ title: '新订单', body: '3' })
  main.minimized = true
  shown?.emit('click')
  expect([main.minimized, main.focused]).toEqual([false, true])

  Notification.failure = 'switched off by the user'
  expect(await notify()).toEqual({ success: false, error: Notification.failure })
  // The failure set above is still in place, so the different text shows that missing support is
  // noticed first.
  Notification.supported = false
  expect(await notify()).toEqual({ success: false, error: '当前系统不支持通知' })
})

test('the floating page ends itself and leaves the rest to the main window', async () => {
  const open = () =>
    callFrom(main, windowIpc.openFloating, {
      kind: 'voice',
      title: ' 房间 ',
      roomName: ' ',
      roomId: 7,
    })
  await open()
  const floating = fake(livingWindow('floating'))
  // The title isn't part of the session, the blank room name becomes empty, and clubId and members
  // are filled in.
  const data = { kind: 'voice', roomId: 7, roomName: '', clubId: 0, members: [] }
  expect(await callFrom(floating, floatingIpc.getSession)).toEqual({ success: true, data })
  await callFrom(floating, floatingIpc.closeAndLeaveRoom)
  expect(floating.destroyed).toBe(true)
  expect(received(main, floatingIpc.leaveRoomRequest)).toHaveLength(1)

  await open()
  await callFrom(livingWindow('floating'), floatingIpc.navigateToChannel, { clubId: 3 })
  expect(received(main, floatingIpc.navigateToChannelRequest)).toEqual([{ clubId: 3 }])
  expect([main.focused, livingWindow('floating')]).toEqual([true, null])
})
