import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { WindowRole } from '@/shared/windowRole'
import { eventually } from '@/standins/eventually'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import type { ImCredential } from './vocabulary'

const now = 1_800_000_000
const relayed = (text: string) =>
  new Error(`Error invoking remote method 'im:request': Error: ${text}`)

const getImUserSig = vi.hoisted(() => vi.fn<() => Promise<ImCredential>>())
vi.mock('./chatApi', () => ({ getImUserSig }))

beforeEach(() => vi.useFakeTimers({ now: now * 1000, toFake: ['Date'] }))
afterEach(() => vi.useRealTimers())

async function openPage({ role = 'main' as WindowRole, userId = 't_7', lifetime = 3600 } = {}) {
  const credential = {
    user_id: userId,
    sdk_app_id: 1,
    user_sig: 'sig',
    expire_at: lifetime && now + lifetime,
  }
  getImUserSig.mockReset().mockImplementation(async () => credential)
  const request = vi.fn(async (action: string, _payload?: unknown): Promise<unknown> => {
    return action === 'login' ? { userId } : { list: [] }
  })
  const bridge = installFakeAppBridge({ role, im: { request } })
  setActivePinia(createPinia())
  vi.resetModules()
  const sent = () => request.mock.calls.map(([action]) => action)
  return { bridge, request, sent, ...(await import('./client')) }
}

test.each([
  { lifetime: 299, logins: 2 },
  { lifetime: 300, logins: 2 },
  { lifetime: 301, logins: 1 },
  { lifetime: 0, logins: 1 },
])('a signature good for $lifetime s (0: for ever) takes $logins logins', async (given) => {
  const { sent, getImConversationList } = await openPage(given)
  await getImConversationList()
  await getImConversationList()
  expect(sent().filter((action) => action === 'login')).toHaveLength(given.logins)
  expect(getImUserSig).toHaveBeenCalledTimes(given.logins)
})

test('requests made together share one login', async () => {
  const { sent, getImConversationList } = await openPage()
  await Promise.all([getImConversationList(), getImConversationList()])
  expect(sent()).toEqual(['login', 'getConversationList', 'getConversationList'])
  expect(getImUserSig).toHaveBeenCalledTimes(1)
})

test('a failed login reaches every waiting caller and the next request tries again', async () => {
  const { sent, getImConversationList } = await openPage()
  getImUserSig.mockRejectedValueOnce(new Error('网络异常'))
  const answers = await Promise.allSettled([getImConversationList(), getImConversationList()])
  expect(answers).toMatchObject([{ reason: { message: '网络异常' } }, { status: 'rejected' }])
  await getImConversationList()
  expect(sent()).toEqual(['login', 'getConversationList'])
})

test('a login waits for a host that is still starting', async () => {
  const { request, sent, ensureImLogin } = await openPage()
  request.mockRejectedValueOnce(relayed('ImHost 未就绪'))
  await expect(ensureImLogin()).resolves.toMatchObject({ user_id: 't_7' })
  expect(sent()).toEqual(['login', 'login'])
  expect(getImUserSig).toHaveBeenCalledTimes(1)
})

test('nobody waits for a host that is gone', async () => {
  const { request, sent, ensureImLogin } = await openPage()
  request.mockRejectedValue(relayed('ImHost 未就绪'))
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 10_000)
  await expect(ensureImLogin()).rejects.toThrow('ImHost 未就绪')
  clock.mockRestore()
  expect(sent()).toEqual(['login'])
})

test('a renewal that the host did not take is tried again by the next request', async () => {
  const { request, sent, getImConversationList } = await openPage({ lifetime: 400 })
  await getImConversationList()
  vi.setSystemTime((now + 200) * 1000)
  getImUserSig.mockResolvedValue({ user_id: 't_7', sdk_app_id: 1, user_sig: 'new' })
  request.mockClear().mockRejectedValueOnce(relayed('IM 请求超时'))
  await expect(getImConversationList()).rejects.toThrow('消息服务异常，请稍后重试')
  await getImConversationList()
  expect(sent()).toEqual(['login', 'login', 'getConversationList'])
})

test('the main window renews the signature before it ends, also when nobody asks for anything', async () => {
  vi.useFakeTimers({ now: now * 1000 })
  const { sent, ensureImLogin } = await openPage({ lifetime: 7 * 24 * 3600 })
  await ensureImLogin()
  await vi.advanceTimersByTimeAsync((7 * 24 * 3600 - 360) * 1000)
  expect(sent()).toEqual(['login'])
  getImUserSig.mockResolvedValue({ user_id: 't_7', sdk_app_id: 1, user_sig: 'new' })
  await vi.advanceTimersByTimeAsync(360_000)
  expect(sent()).toEqual(['login', 'login'])
})

test('a line that is lost with an ended signature is opened with a new one', async () => {
  const { bridge, sent, ensureImLogin } = await openPage()
  await ensureImLogin()
  vi.setSystemTime((now + 7 * 24 * 3600) * 1000)
  getImUserSig.mockResolvedValue({ user_id: 't_7', sdk_app_id: 1, user_sig: 'new' })
  bridge.emit('im', 'onEvent', { type: 'connection', data: { status: 'offline' } })
  await eventually(() => expect(sent()).toEqual(['login', 'login']))
})

test('a host that lost its login is logged in again, once', async () => {
  const { request, sent, getImConversationList } = await openPage()
  await getImConversationList()
  request.mockClear().mockRejectedValueOnce(relayed('IM 未登录'))
  expect(await getImConversationList()).toEqual([])
  expect(sent()).toEqual(['getConversationList', 'login', 'getConversationList'])

  request.mockClear().mockImplementation(async (action) => {
    if (action === 'login') return { userId: 't_7' }
    throw relayed('IM 未登录')
  })
  await expect(getImConversationList()).rejects.toThrow(/^消息服务异常，请稍后重试$/)
  expect(sent()).toEqual(['getConversationList', 'login', 'getConversationList'])
})

test.each([
  ['onEvent', { type: 'connection', data: { status: 'offline' } }, 2],
  ['onEvent', { type: 'connection', data: { status: 'connecting' } }, 1],
] as const)('after %s %o the login count is %i', async (event, payload, logins) => {
  const { bridge, sent, getImConversationList } = await openPage()
  await getImConversationList()
  bridge.emit('im', event, payload)
  await getImConversationList()
  expect(sent().filter((action) => action === 'login')).toHaveLength(logins)
})

test('after a kick the page never logs in again', async () => {
  const { bridge, request, sent, getImConversationList } = await openPage()
  await getImConversationList()
  bridge.emit('im', 'onEvent', { type: 'kickedOut', data: 'other device' })
  request.mockClear().mockRejectedValue(relayed('IM 未登录'))
  await expect(getImConversationList()).rejects.toThrow('IM 未登录')
  bridge.emit('im', 'onEvent', { type: 'hostReady' })
  await expect(getImConversationList()).rejects.toThrow('IM 未登录')
  expect(sent()).toEqual([])
})

test('a logout stops the login that waits for its credential', async () => {
  const { sent, ensureImLogin } = await openPage()
  const { endImLogins } = await import('./session')
  const login = ensureImLogin()
  endImLogins()
  await expect(login).rejects.toThrow('IM 未登录')
  expect(sent()).toEqual([])
})

test('the main window logs a new host in by itself, as soon as that can be done', async () => {
  const { bridge, sent, ensureImLogin } = await openPage()
  await ensureImLogin()
  vi.useFakeTimers({ now: now * 1000 })
  getImUserSig.mockRejectedValueOnce(new Error('网络异常'))
  bridge.emit('im', 'onEvent', { type: 'hostReady' })
  await vi.advanceTimersByTimeAsync(14_999)
  expect(sent()).toEqual(['login'])
  await vi.advanceTimersByTimeAsync(1)
  expect(sent()).toEqual(['login', 'login'])
})

test.each([
  ['12', 'dev_t_12'],
  ['t_12', 'dev_t_12'],
  ['system_notice', 't_9000002'],
])('the first message to %s goes to %s, as the own account is written', async (peer, userID) => {
  const { request, sendC2cTextMessage } = await openPage({ userId: 'dev_t_7' })
  await sendC2cTextMessage(peer, 'hi')
  expect(request).toHaveBeenLastCalledWith('sendC2cText', expect.objectContaining({ userID }))
})

test('a file travels as bytes', async () => {
  const { request, sendGroupVideoMessage } = await openPage()
  const file = new File(['film'], 'a.mp4', { type: 'video/mp4' })
  await sendGroupVideoMessage(' room-1 ', file, 3, ' ', 'sender', true)
  expect(request).toHaveBeenLastCalledWith('sendGroupVideo', {
    groupID: 'room-1',
    file: { name: 'a.mp4', type: 'video/mp4', bytes: new TextEncoder().encode('film') },
    duration: 3,
    cloudCustomData: 'sender',
    disablePush: true,
  })
})

test('a logout comes after the login that is under way', async () => {
  const { sent, ensureImLogin, ensureImLogout, getImUserId } = await openPage()
  await Promise.all([ensureImLogin(), ensureImLogout()])
  expect(sent()).toEqual(['login', 'logout'])
  expect(getImUserId()).toBe('')
})

test('logout forgets the account even when the host fails', async () => {
  const { request, ensureImLogin, ensureImLogout, getImUserId } = await openPage()
  await ensureImLogin()
  request.mockRejectedValueOnce(new Error('ImHost 未就绪'))
  await expect(ensureImLogout()).rejects.toThrow('ImHost 未就绪')
  expect(getImUserId()).toBe('')
})

test('other windows neither log in nor touch groups', async () => {
  const page = await openPage({ role: 'floating' })
  expect(await page.ensureImLogin()).toBeNull()
  expect(await page.joinPublicImGroup('room-1')).toBeNull()
  await page.joinImGroup('room-1')
  await page.quitImGroup('room-1')
  await page.sendGroupCustomMessage('room-1', '{}')
  await page.ensureImLogout()
  expect(page.request).not.toHaveBeenCalled()
})
