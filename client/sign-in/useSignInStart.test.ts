// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getCurrentUserInfo } from '@/client/core/api/user'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { ApiError, getAuthToken } from '@/client/core/http/request'
import type { UpdateCheckResult } from '@/shared/ipc/UpdateIpc'
import { useSignInStart } from './useSignInStart'

vi.mock('@/client/core/api/user', () => ({ getCurrentUserInfo: vi.fn() }))
vi.mock('@/client/core/api/site', () => ({ getSiteConfig: vi.fn(async () => ({})) }))
vi.mock('vue-sonner', () => ({ toast: { error: vi.fn() } }))

const refuse = async () => {
  throw new Error('refused')
}
const offer = (mandatory: boolean): UpdateCheckResult => ({
  hasUpdate: true,
  currentVersion: '1',
  skipped: false,
  mandatory,
})

interface Desktop {
  token?: string
  check?: () => Promise<UpdateCheckResult>
  download?: () => Promise<void>
  enterMain?: () => Promise<void>
}

async function begin({ token, ...answers }: Desktop) {
  const { check = refuse, download = async () => {}, enterMain = async () => {} } = answers
  const bridge = installFakeAppBridge({
    role: 'auth',
    auth: { getSessionSync: () => ({ token: token ?? null }), enterMain },
    update: { check, download },
  })
  const window = useSignInStart()
  await window.start()
  const outcome = () => ({
    entered: bridge.auth.enterMain.mock.calls.length,
    shown: bridge.window.show.mock.calls.length,
    forgotten: bridge.auth.logout.mock.calls.length,
    stage: window.stage.value,
    covered: window.covered.value,
  })
  return { ...window, outcome }
}

beforeEach(() => {
  setActivePinia(createPinia())
  vi.mocked(getCurrentUserInfo).mockReset().mockResolvedValue({ uid: 7 })
})

const signIn = { entered: 0, shown: 1, stage: 'login', covered: false }

test('without a stored token the window is shown', async () => {
  const { outcome } = await begin({})
  expect(outcome()).toEqual({ ...signIn, forgotten: 0 })
})

test('with a valid one it is never seen', async () => {
  const { outcome } = await begin({ token: 'valid' })
  expect(outcome()).toMatchObject({ entered: 1, shown: 0, forgotten: 0, covered: true })
  expect(getAuthToken()).toBe('valid')
})

test.each([
  [
    'a refused token',
    () => vi.mocked(getCurrentUserInfo).mockRejectedValue(new ApiError(100, '登录已失效')),
    0,
  ],
  ['a main window that does not open', () => {}, 1],
])('%s is forgotten and the window shown', async (_, prepare, entered) => {
  prepare()
  const { outcome } = await begin({ token: 'old', enterMain: refuse })
  expect(outcome()).toEqual({ ...signIn, entered, forgotten: 1 })
  expect(getAuthToken()).toBeUndefined()
})

const lost = new ApiError(-1, '网络异常')
test.each([
  ['a line', 'restores it once that is back', lost, false, 1],
  ['a line', 'leaves those alone who sign in anew meanwhile', lost, true, 0],
  ['its API', 'restores it', new ApiError(503, '', { status: 503 }), false, 1],
  ['a free server', 'restores it', new ApiError(429, '', { status: 429 }), false, 1],
  ['a server that is well', 'restores it', new ApiError(1, '服务器繁忙'), false, 1],
])('a start without %s keeps the session and %s', async (_, __, failure, types, entered) => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async () => new Response())
  vi.mocked(getCurrentUserInfo).mockRejectedValueOnce(failure)
  const { outcome } = await begin({ token: 'valid' })
  expect(outcome()).toEqual({ ...signIn, forgotten: 0 })
  if (types) document.dispatchEvent(new Event('input'))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(outcome()).toMatchObject({ entered, forgotten: 0 })
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a server that is slow to answer for the session takes the form from nobody', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async () => new Response())
  const timeout = new ApiError(-1, '请求超时')
  vi.mocked(getCurrentUserInfo)
    .mockRejectedValueOnce(timeout)
    .mockImplementationOnce(() => new Promise((_, reject) => setTimeout(reject, 15_000, timeout)))
  const { outcome } = await begin({ token: 'valid' })
  for (let second = 0; second < 300 && !outcome().entered; second++) {
    expect(outcome()).toEqual({ ...signIn, forgotten: 0 })
    await vi.advanceTimersByTimeAsync(1000)
  }
  expect(outcome()).toMatchObject({ entered: 1, shown: 1 })
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('an update is offered first; skipping it restores the session', async () => {
  const { outcome, skipUpdate } = await begin({ token: 'valid', check: async () => offer(false) })
  expect(outcome()).toMatchObject({ entered: 0, shown: 1, stage: 'update', covered: false })
  await skipUpdate()
  expect(outcome()).toMatchObject({ entered: 1, shown: 1 })
})

test.each([
  [true, 'update', 0],
  [false, 'login', 1],
])('after a failed download, mandatory %o, the stage is %s', async (mandatory, stage, entered) => {
  const check = async () => offer(mandatory)
  const { outcome, startUpdate } = await begin({ token: 'valid', check, download: refuse })
  await startUpdate()
  expect(outcome()).toMatchObject({ stage, entered })
})
