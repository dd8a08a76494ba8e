/*
 * Plays a web page that calls the bridge through its real IPC registration, with fake windows
 * around it. Before each test a page of the platform is open and a token is stored; a test then
 * takes one of them away or adds a main window. The main window's replies are sent by hand, so the
 * tests can also give a wrong sender, a refusal or no reply.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '@/shared/buildSettings'
import { type BridgeDispatch, bridgeIpc } from '@/shared/ipc/BridgeIpc'
import { appWindows } from '../AppWindows'
import { authTokenStore } from '../auth/AuthTokenStore'
import { registerBridgeIpc } from '../ipc/registerBridgeIpc'
import { callFrom, FakeWindow, fake, received, sendFrom } from '../testing/fakeElectron'
import { takePendingChat } from '../windows/messageChat'
import { livingWindow } from '../windows/openWindows'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

registerBridgeIpc()
const [platform = ''] = buildSettings.webPageOrigins

let page: FakeWindow

beforeEach(() => {
  vi.useFakeTimers()
  page = fake(appWindows.openWebWindow(`${platform}/activity`))
  page.webContents.mainFrame.origin = platform
  authTokenStore.setToken('the token')
})
afterEach(() => {
  for (const window of FakeWindow.all) window.close()
  authTokenStore.clear()
  vi.useRealTimers()
})

/**
 * Leaves the `params` key out altogether when there are none, as the shape of a call is checked
 * strictly.
 */
const ask = (method: string, params?: unknown) =>
  callFrom(page, bridgeIpc.invoke, params === undefined ? { method } : { method, params })

function openMain(): FakeWindow {
  void appWindows.openMainAndCloseAuth()
  const main = fake(livingWindow('main'))
  main.emit('ready-to-show')
  return main
}

// Only the exact origin counts. The first two begin with the right one, so a comparison by prefix
// would let them in.
test.each([
  `${platform}.evil.example`,
  `${platform}0`,
  platform.replace('http:', 'https:'),
  'null',
  'file://',
  '',
])('a page of the origin %o learns nothing', async (origin) => {
  page.webContents.mainFrame.origin = origin
  await expect(ask('isLogin')).rejects.toThrow('当前页面无权调用')
  // A made-up method gets the same refusal, so the origin is checked before the method.
  await expect(ask('no method')).rejects.toThrow('当前页面无权调用')
})

test('whether somebody is signed in is known without a main window', async () => {
  expect(await ask('isLogin')).toEqual({ logged: true, token: 'the token' })
  expect(await ask('sessionExpired')).toEqual({ handled: false })
  await expect(ask('getUserInfo')).rejects.toThrow('主窗口未就绪，无法获取用户信息')
  await expect(callFrom(page, bridgeIpc.invoke, { method: 'isLogin', more: 1 })).rejects.toThrow(
    'bridge:invoke 参数无效',
  )

  // Without a token the complaint is about the sign-in and no longer about the main window: the
  // session is checked first.
  authTokenStore.clear()
  expect(await ask('isLogin')).toEqual({ logged: false })
  await expect(ask('getUserInfo')).rejects.toThrow('用户未登录')
  await expect(ask('openPrivateChat', { uid: 7 })).rejects.toThrow('用户未登录')
})

test('the main window tells who the user is, and nobody else may', async () => {
  const main = openMain()
  // Request ids are partly random, so they are read from what the main window received.
  const forwarded = (index: number) =>
    (received(main, bridgeIpc.dispatch)[index] as BridgeDispatch).requestId

  const user = ask('getUserInfo')
  // The page tries to answer its own request. Were that accepted, the user id would be 0; the
  // request has to stay open for the main window's 7.
  sendFrom(page, bridgeIpc.respond, { requestId: forwarded(0), ok: true, data: { userId: 0 } })
  sendFrom(main, bridgeIpc.respond, { requestId: forwarded(0), ok: true, data: { userId: 7 } })
  expect(await user).toEqual({ userId: 7, token: 'the token' })

  const refused = ask('isRealNameVerified')
  // A refusal without a text of its own gets a default one with the request id.
  sendFrom(main, bridgeIpc.respond, { requestId: forwarded(1), ok: false })
  await expect(refused).rejects.toThrow(`主窗口处理失败: ${forwarded(1)}`)

  // The expectation is attached before the clock moves; otherwise the promise would reject with
  // nobody listening.
  const unanswered = expect(ask('isRealNameVerified')).rejects.toThrow(
    '主窗口响应超时: isRealNameVerified',
  )
  await vi.advanceTimersByTimeAsync(8000)
  await unanswered
})

// The nickname is trimmed and the scheme may be in capitals. An avatar with another scheme is
// dropped, yet the chat opens.
test.each([
  [{ uid: 7, nickname: ' 小明 ', avatar: 'HTTPS://a/b.png' }, '小明', 'HTTPS://a/b.png'],
  [{ uid: 7, avatar: 'javascript:alert(1)' }, undefined, undefined],
])('a private chat with %o opens', async (params, name, avatar) => {
  expect(await ask('openPrivateChat', params)).toEqual({ opened: true })
  expect(takePendingChat()).toEqual({ kind: 'user', im_user_id: 't_7', uid: 7, name, avatar })
})

// Nothing is converted: the text '7' is refused like 0 and 1.5, and so is a key too many.
test.each([undefined, { uid: 0 }, { uid: '7' }, { uid: 1.5 }, { uid: 7, more: 1 }])(
  'no chat opens with %o',
  async (params) => {
    await expect(ask('openPrivateChat', params)).rejects.toThrow(
      'openPrivateChat 参数无效：需要正整数 uid',
    )
    expect(livingWindow('message')).toBeNull()
  },
)
