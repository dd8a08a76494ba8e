import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { authIpc } from '@/shared/ipc/AuthIpc'
import { request } from '@/shared/ipc/channel'
import { floatingIpc } from '@/shared/ipc/FloatingIpc'
import { imIpc } from '@/shared/ipc/ImIpc'
import { windowIpc } from '@/shared/ipc/WindowIpc'
import { pageUnreachable } from '@/shared/pageUnreachable'
import { type WindowRole, windowRoles } from '@/shared/windowRole'
import { AppWindows } from './AppWindows'
import { broadcastSession } from './auth/sessionBroadcast'
import { serve } from './ipc/serve'
import { callFrom, FakeWindow, fake, received, screen } from './testing/fakeElectron'
import { openFloatingWindow, pushFloatingMembers } from './windows/floatingVoice'
import { takePendingChat } from './windows/messageChat'
import { livingWindow, roleOf } from './windows/openWindows'
import { webWindowShown } from './windows/webWindowShown'

vi.mock('electron', () => import('./testing/fakeElectron'))
vi.mock('electron-window-state', () => import('./testing/fakeWindowState'))

let windows: AppWindows

beforeEach(() => {
  vi.useFakeTimers()
  windows = new AppWindows('win32')
})
const { workArea } = screen
afterEach(() => {
  screen.workArea = workArea
  for (const window of FakeWindow.all) window.destroy()
  vi.useRealTimers()
})

/** Opens the main window with its page ready. */
async function openMain() {
  const entering = windows.openMainAndCloseAuth()
  fake(livingWindow('main')).emit('ready-to-show')
  await entering
  return fake(livingWindow('main'))
}

const failToLoad = (window: FakeWindow) =>
  window.webContents.emit('did-fail-load', {}, -105, 'ERR_NAME_NOT_RESOLVED', 'x', true)

describe('entering the main window', () => {
  test('the sign-in window ends once the main page is ready', async () => {
    const auth = fake(windows.openAuth())
    const entering = windows.openMainAndCloseAuth()
    const main = fake(livingWindow('main'))
    main.webContents.emit('did-fail-load', {}, -6, 'a frame inside the page', 'x', false)
    expect([auth.destroyed, main.visible]).toEqual([false, false])

    main.emit('ready-to-show')
    await entering
    expect([auth.destroyed, main.visible, main.focused]).toEqual([true, true, true])

    // What comes later finds nobody listening.
    main.webContents.emit('did-fail-load', {}, -6, 'late', 'x', true)
    vi.advanceTimersByTime(60_000)
    expect(livingWindow('main')).toBe(main)
  })

  test.each([
    ['its page can not be loaded', failToLoad, '主窗加载失败: -105 ERR_NAME_NOT_RESOLVED'],
    ['30 s pass', () => vi.advanceTimersByTime(30_000), '主窗加载超时'],
    [
      'its page goes back to sign-in at once',
      () => windows.returnToAuth(),
      '登录已失效，请重新登录',
    ],
  ])('when %s, the sign-in window stays', async (_case, happen, text) => {
    const auth = fake(windows.openAuth())
    const entering = windows.openMainAndCloseAuth()
    const main = fake(livingWindow('main'))
    happen(main)
    await expect(entering).rejects.toThrow(text)
    expect([main.destroyed, auth.destroyed]).toEqual([true, false])
    expect(livingWindow('main')).toBeNull()
  })
})

describe('the main window that is prepared while the user signs in', () => {
  /** The sign-in window with its form drawn, and the page that loads behind it. */
  function openSignIn() {
    const auth = fake(windows.openAuth())
    auth.emit('ready-to-show')
    return { auth, prepared: fake(livingWindow('preparedMain')) }
  }

  test('is nobody and answered nothing until it is entered, and shows itself', async () => {
    const { auth, prepared } = openSignIn()
    expect(prepared.webContents.url).toMatch(/#\/prepared$/)
    expect([livingWindow('main'), roleOf(livingWindow('preparedMain'))]).toEqual([null, null])
    broadcastSession()
    windows.restoreMainFromTray()
    windows.focusExistingWindow()
    expect([prepared.visible, received(prepared, authIpc.sessionChanged)]).toEqual([false, []])
    const whoAmI = request<WindowRole | null>()('test:who-am-i')
    serve(whoAmI, (_, caller) => roleOf(caller))
    const answer = callFrom(prepared, whoAmI)

    const entering = windows.openMainAndCloseAuth()
    prepared.emit('ready-to-show')
    expect(received(prepared, authIpc.sessionChanged)).toHaveLength(1)
    expect(fake(livingWindow('main'))).toBe(prepared)
    expect([prepared.visible, prepared.maximized]).toEqual([false, false])
    prepared.emit('show')
    await entering
    expect([auth.destroyed, prepared.focused, prepared.maximized]).toEqual([true, true, true])
    expect(await answer).toBe('main')
  })

  test.each([
    ['its page can not be loaded', failToLoad],
    ['its process dies', (one: FakeWindow) => one.webContents.emit('render-process-gone', {}, {})],
    [
      'the screens change',
      () => {
        screen.workArea = { ...workArea, width: 1400 }
      },
    ],
  ])('is given up for a new one when %s', async (_case, happen) => {
    const { prepared } = openSignIn()
    happen(prepared)
    const main = await openMain()
    expect([prepared.destroyed, main.destroyed]).toEqual([true, false])
    expect(main.webContents.url).toMatch(/#\/$/)
  })

  test('is shown once it is loaded again when its page dies on the way in', async () => {
    const { prepared } = openSignIn()
    const entering = windows.openMainAndCloseAuth()
    prepared.webContents.emit('render-process-gone', {}, {})
    expect(prepared.visible).toBe(false)
    prepared.webContents.emit('did-finish-load')
    await entering
    expect(prepared.visible).toBe(true)
  })

  test('goes with the sign-in window, and comes again after a sign-out', async () => {
    const first = openSignIn()
    first.auth.close()
    expect(first.prepared.destroyed).toBe(true)

    await openMain()
    windows.returnToAuth()
    fake(livingWindow('auth')).emit('ready-to-show')
    expect(FakeWindow.all).toHaveLength(2)
  })
})

test('a quit while the main window loads is no failure, which would sign the user out', async () => {
  const failed = vi.fn()
  windows.openMainAndCloseAuth().catch(failed)
  fake(livingWindow('main')).close()
  await vi.advanceTimersByTimeAsync(1000)
  expect(failed).not.toHaveBeenCalled()
})

test('back to sign-in: the popup and the messaging host stay', async () => {
  const main = await openMain()
  windows.createImHostWindow()
  windows.openScreenSharePopup({ subRoomId: 's', userId: 'u' })
  windows.openMessageWindow()
  windows.openWebWindow('https://a.example/')
  openFloatingWindow({ kind: 'voice', title: 't', roomId: 1 })

  const lost = vi.fn()
  windows.onMainWindowLost(lost)
  windows.returnToAuth()
  const left = windowRoles.filter(livingWindow)
  expect(left).toEqual(['auth', 'imHost', 'screenSharePopup'])
  expect(main.destroyed).toBe(true)
  expect(lost).not.toHaveBeenCalled()
})

test('web pages whose servers never answer open nothing, and whoever asked hears of it', async () => {
  const answers: Promise<unknown>[] = []
  for (const url of ['https://a.example/', 'https://b.example/']) {
    answers.push(webWindowShown(windows.openWebWindow(url)).catch(({ message }) => message))
    vi.advanceTimersByTime(14_000)
    expect(livingWindow('web')).not.toBeNull()
  }
  vi.advanceTimersByTime(1000)
  expect(await Promise.all(answers)).toEqual([pageUnreachable, pageUnreachable])
  expect(livingWindow('web')).toBeNull()
})

test('a page that never comes brings no older one forward in its place', async () => {
  const web = fake(windows.openWebWindow('https://a.example/'))
  web.show()
  const open = () => webWindowShown(windows.openWebWindow('https://b.example/'))
  const refused = expect(open()).rejects.toThrow(pageUnreachable)
  await vi.advanceTimersByTimeAsync(15_000)
  await refused
  expect([web.focused, web.destroyed, web.webContents.stop.mock.calls.length]).toEqual([
    false,
    false,
    1,
  ])

  const opened = open()
  expect(web.focused).toBe(false)
  web.webContents.emit('did-navigate')
  await opened
  expect(web.focused).toBe(true)
})

test('only a close that the client did not ask for loses the main window', async () => {
  const lost = vi.fn()
  windows.onMainWindowLost(lost)
  ;(await openMain()).close()
  expect(lost).toHaveBeenCalledOnce()
  expect(livingWindow('main')).toBeNull()
})

test('messaging ends with the last window in which messages are read', async () => {
  windows.createImHostWindow()
  const sent = () => received(livingWindow('imHost'), imIpc.dispatch)
  const main = await openMain()
  const message = windows.openMessageWindow()
  main.close()
  expect(sent()).toEqual([])
  message.close()
  expect(sent()).toMatchObject([{ action: 'logout' }])
})

test('a page that another window asks for shows also when the main one was closed', async () => {
  windows.navigateMainWindow('/orders')
  expect(livingWindow('auth')).not.toBeNull()
  expect(received(await openMain(), windowIpc.mainNavigate)).toEqual([{ hash: '#/orders' }])
  windows.returnToAuth()
  expect(received(await openMain(), windowIpc.mainNavigate)).toEqual([])
})

test('a client page is never led away, but may load itself again', () => {
  const { webContents } = fake(windows.openAuth())
  const isStopped = (url: string) => {
    const event = { url, preventDefault: vi.fn() }
    webContents.emit('will-navigate', event)
    return event.preventDefault.mock.calls.length > 0
  }
  expect(webContents.url).toMatch(/#\/auth$/)
  expect(isStopped('file:///home/user/dropped.html')).toBe(true)
  expect(isStopped(webContents.url.replace('#/auth', '#/other'))).toBe(false)
})

test('a second launch presents the main window without the floating one, else sign-in', async () => {
  windows.focusExistingWindow()
  const auth = fake(livingWindow('auth'))
  auth.minimized = true
  windows.focusExistingWindow()
  expect([auth.minimized, auth.focused]).toEqual([false, true])

  const main = await openMain()
  openFloatingWindow({ kind: 'voice', title: 't', roomId: 1 })
  main.minimized = true
  windows.focusExistingWindow()
  expect([main.minimized, main.focused, livingWindow('floating')]).toEqual([false, true, null])
})

test('the tray takes the main window, macOS the dock', async () => {
  const main = await openMain()
  windows.minimizeMainToTray()
  expect([main.visible, main.minimized]).toEqual([false, false])
  windows.restoreMainFromTray()
  new AppWindows('darwin').minimizeMainToTray()
  expect([main.visible, main.minimized]).toEqual([true, true])
})

test('an open popup keeps what it shows', async () => {
  const main = await openMain()
  const first = { subRoomId: 'first', userId: 'u', title: '一 & 二', local: true }
  windows.openScreenSharePopup(first)
  const popup = fake(livingWindow('screenSharePopup'))
  expect(popup.webContents.url).toMatch(
    /#\/screen-share-popup\?subRoomId=first&userId=u&title=%E4%B8%80\+%26\+%E4%BA%8C&withCamera=&local=1$/,
  )
  windows.openScreenSharePopup({ subRoomId: 'second', userId: 'u' })
  expect(popup.moveTop).toHaveBeenCalledOnce()
  expect(windows.getScreenSharePopupState()).toEqual({ open: true, payload: first })

  windows.closeScreenSharePopup()
  expect(windows.getScreenSharePopupState()).toEqual({ open: false, payload: null })
  expect(received(main, windowIpc.screenSharePopupClosed)).toHaveLength(1)
})

describe('a chat for the message window', () => {
  const offered = () => received(livingWindow('message'), windowIpc.openChat)

  test('is offered three times, until its page takes it or another chat comes', () => {
    windows.openMessageWindow({ im_user_id: 't_1' })
    takePendingChat()
    const { webContents } = fake(livingWindow('message'))

    windows.openMessageWindow({ im_user_id: 't_2' })
    vi.advanceTimersByTime(100)
    windows.openMessageWindow({ im_user_id: 't_3' })
    vi.advanceTimersByTime(1000)
    expect(offered()).toMatchObject(
      ['t_2', 't_3', 't_3', 't_3'].map((im_user_id) => ({ im_user_id })),
    )

    webContents.send.mockClear()
    windows.openMessageWindow({ im_user_id: 't_4' })
    expect(takePendingChat()).toMatchObject({ im_user_id: 't_4' })
    vi.advanceTimersByTime(1000)
    expect(offered()).toHaveLength(1)
  })

  test('waits for a page that loads, and is forgotten when the window opens without one', () => {
    windows.openMessageWindow({ im_user_id: 't_1' })
    const { webContents } = fake(livingWindow('message'))
    webContents.loading = true
    windows.openMessageWindow({ im_user_id: 't_2' })
    vi.advanceTimersByTime(1000)
    expect(offered()).toEqual([])

    webContents.loading = false
    windows.openMessageWindow()
    expect(takePendingChat()).toBeNull()
    expect(offered()).toEqual([])
  })

  test('opens the window again that closes before its page has taken it', () => {
    const first = fake(windows.openMessageWindow())
    windows.openMessageWindow({ im_user_id: 't_1' })
    first.close()
    const second = fake(livingWindow('message'))
    expect(takePendingChat()).toMatchObject({ im_user_id: 't_1' })

    second.emit('close', { defaultPrevented: false })
    windows.openMessageWindow({ im_user_id: 't_2' })
    expect(received(second, windowIpc.openChat)).toEqual([])
    second.destroy()
    const third = fake(livingWindow('message'))
    // It was closed while it opened, and nobody wanted more of it.
    third.close()
    expect(livingWindow('message')).toBeNull()
  })

  test('opens no window again that the user closes after waiting for it', () => {
    // Without messaging the page can't open a chat, and doesn't take it.
    const window = fake(windows.openMessageWindow())
    windows.openMessageWindow({ im_user_id: 't_1' })
    vi.advanceTimersByTime(2000)
    window.close()
    expect(livingWindow('message')).toBeNull()
  })

  test('is offered no more once the window has closed', () => {
    windows.openMessageWindow()
    windows.openMessageWindow({ im_user_id: 't_1' })
    fake(livingWindow('message')).close()
    expect(() => vi.advanceTimersByTime(1000)).not.toThrow()
  })
})

test('no window is larger than the screen of a notebook', async () => {
  screen.workArea = { x: 0, y: 0, width: 1280, height: 680 }
  const { options } = await openMain()
  expect(options).toMatchObject({ width: 1280, height: 680, minWidth: 1280, minHeight: 680 })
  expect(fake(windows.openMessageWindow()).bounds).toMatchObject({ width: 1180, height: 680 })
})

describe('the floating voice window', () => {
  const member = (id: string, onMic = false) => ({ id, name: id, role: 'member', onMic })
  const two = [member('a', true), member('b', true)]

  test('another room replaces it, and the main window learns that one is open', async () => {
    const main = await openMain()
    const first = fake(openFloatingWindow({ kind: 'voice', title: 't', roomId: 1 }))
    first.emit('ready-to-show')
    const second = fake(openFloatingWindow({ kind: 'voice', title: 't', roomId: 2 }))
    second.emit('ready-to-show')
    first.emit('closed')
    expect([first.destroyed, second.visible]).toEqual([true, true])
    expect(received(main, floatingIpc.hostStateChanged)).toMatchObject([
      { open: true, roomId: 1 },
      { open: true, roomId: 2 },
    ])
    second.close()
    expect(received(main, floatingIpc.hostStateChanged).at(-1)).toEqual({ open: false })
  })

  test('the same room again keeps the window and what the second opening leaves out', async () => {
    const main = await openMain()
    const display = { coverImageUrl: 'c', title: 'd' }
    const room = { kind: 'voice', title: 't', roomId: 1 } as const
    const window = openFloatingWindow({
      ...room,
      roomName: '房间',
      clubId: 7,
      members: two,
      display,
    })
    expect(openFloatingWindow({ ...room, clubId: 8 })).toBe(window)
    expect(received(window, floatingIpc.membersUpdated)).toEqual([{ roomId: 1, members: two }])
    expect(received(main, floatingIpc.hostStateChanged)).toEqual([
      { open: true, kind: 'voice', roomId: 1, clubId: 8, display, returnTarget: undefined },
    ])
  })

  test('is as high as its members on a mic need', () => {
    const window = fake(openFloatingWindow({ kind: 'voice', title: 't', roomId: 1, members: two }))
    const heightFor = (onMic: number) => {
      const members = Array.from({ length: onMic }, (_, index) => member(`${index}`, true))
      pushFloatingMembers(1, [...members, member('listener')])
      return [window.bounds.y, window.bounds.height]
    }
    expect([window.bounds.y, window.bounds.height]).toEqual([448, 104])
    expect([heightFor(0), heightFor(1), heightFor(40)]).toEqual([
      [460, 80],
      [472, 56],
      [100, 800],
    ])
    window.setBounds.mockClear()
    heightFor(40)
    expect(window.setBounds).not.toHaveBeenCalled()
  })
})
