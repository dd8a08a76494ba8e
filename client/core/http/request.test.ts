import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { buildSettings } from '@/shared/buildSettings'
import { redactLogMeta } from '@/shared/log/redactLogMeta'
import { type FakeAppBridge, installFakeAppBridge } from '../bridge/testing/fakeAppBridge'

vi.mock('vue-sonner', () => ({
  toast: { success: vi.fn(), info: vi.fn(), warning: vi.fn(), error: vi.fn() },
}))

interface Seen {
  method?: string
  url?: string
  headers: Record<string, string | string[] | undefined>
  body: string
}

const seen: Seen[] = []
let answer: { status?: number; body?: unknown; text?: string; silent?: boolean }

const server = createServer(async (call, response) => {
  const chunks: Buffer[] = []
  for await (const chunk of call) chunks.push(chunk)
  seen.push({
    method: call.method,
    url: call.url,
    headers: call.headers,
    body: `${Buffer.concat(chunks)}`,
  })
  if (answer.silent) return
  response.writeHead(answer.status ?? 200, { 'Content-Type': 'application/json' })
  response.end(answer.text ?? JSON.stringify(answer.body))
})

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  buildSettings.apiBase = `http://127.0.0.1:${(server.address() as AddressInfo).port}/api`
})
afterAll(() => {
  server.closeAllConnections()
  server.close()
})

/** Every page has its own copy of the module, with its flag for the lost session. */
async function openPage() {
  vi.resetModules()
  const { toast } = await import('vue-sonner')
  const page = await import('./request')
  const unauthorized = vi.fn()
  const gate = vi.fn()
  page.setUnauthorizedHandler(unauthorized)
  page.setRealAuthGateHandler(gate)
  return { ...page, toast: vi.mocked(toast.error), unauthorized, gate }
}

let bridge: FakeAppBridge

beforeEach(() => {
  vi.clearAllMocks()
  seen.length = 0
  bridge = installFakeAppBridge()
})

const failures = {
  business: {
    answer: { body: { code: 7, msg: '余额不足', data: 1 } },
    error: { code: 7, data: 1 },
  },
  sessionCode: { answer: { body: { code: 100, msg: '请登录', data: null } }, error: { code: 100 } },
  http401: { answer: { status: 401 }, error: { code: 401, status: 401 } },
  http500: {
    answer: { status: 500, body: { code: 9, msg: '服务异常', data: 2 } },
    error: { code: 9, status: 500, message: '服务异常', data: 2 },
  },
  realAuth: {
    answer: {
      body: { code: '2001', msg: '请先实名', data: { url: 'https://a', expire_in: '60' } },
    },
    error: { code: 2001 },
  },
}
const levels = {
  business: ['warn', 'POST /user/x 业务请求失败'],
  sessionCode: ['info', 'POST /user/x 授权失效'],
  http401: ['info', 'POST /user/x 授权失效'],
  http500: ['error', 'POST /user/x HTTP 请求失败'],
  realAuth: ['warn', 'POST /user/x 业务请求失败'],
}

const switches = [undefined, true].flatMap((silent) =>
  [undefined, true].flatMap((skipErrorToast) =>
    [undefined, true, false].map((skipApiFailureLog) => ({
      silent,
      skipErrorToast,
      skipApiFailureLog,
    })),
  ),
)

describe.each(Object.keys(failures) as (keyof typeof failures)[])(
  'a failure of kind %s',
  (kind) => {
    test.each(switches)('with %o', async (options) => {
      const page = await openPage()
      answer = failures[kind].answer

      const call = page.request.post('/user/x', {}, options)
      await expect(call).rejects.toMatchObject({ name: 'ApiError', ...failures[kind].error })

      const toasted = kind !== 'realAuth' && !options.silent && !options.skipErrorToast
      expect(page.toast).toHaveBeenCalledTimes(toasted ? 1 : 0)
      const logged =
        options.skipApiFailureLog === false || (!options.silent && !options.skipApiFailureLog)
      expect(bridge.log.write.mock.calls.map(([level, , message]) => [level, message])).toEqual(
        logged ? [levels[kind]] : [],
      )
      expect(page.unauthorized).toHaveBeenCalledTimes(
        kind === 'sessionCode' || kind === 'http401' ? 1 : 0,
      )
      expect(page.gate.mock.calls).toEqual(
        kind === 'realAuth' ? [[{ url: 'https://a', expireIn: 60 }]] : [],
      )
    })
  },
)

test.each([
  ['gets no answer again is no news', { status: 502 }, 1],
  ['is refused now is', { body: { code: 7, msg: '已下架', data: null } }, 2],
])('what is sent again by itself and %s', async (_, answered, times) => {
  const page = await openPage()
  const { repeat } = await import('./onceOnline')
  const { attempt } = await import('./attempt')
  answer = answered
  const readers = [
    () => page.request.get('/a').catch(() => {}),
    () => attempt(page.request.get('/a', { silent: true }), { failed: '加载失败' }),
  ]
  for (const read of readers) {
    page.toast.mockClear()
    await read()
    await repeat(read)
    expect(page.toast).toHaveBeenCalledTimes(times)
  }
})

test('ten invalid answers at once report the lost session once and empty the token', async () => {
  const page = await openPage()
  page.setAuthToken('old')
  answer = { status: 401 }
  const calls = Array.from({ length: 10 }, () => page.request.get('/a', { silent: true }))
  await Promise.allSettled(calls)
  expect(page.unauthorized).toHaveBeenCalledOnce()
  expect(page.getAuthToken()).toBeUndefined()

  page.setAuthToken('new')
  await expect(page.request.get('/a', { silent: true })).rejects.toThrow()
  expect(page.unauthorized).toHaveBeenCalledOnce()
  expect(page.getAuthToken()).toBe('new')
})

test.each([
  ['an envelope', { code: '0', msg: '', data: { a: 1 } }, undefined, { a: 1 }],
  ['an object without data', { code: 0, msg: '' }, undefined, { code: 0, msg: '' }],
  [
    'a code that is no number',
    { code: 'x', msg: '', data: 1 },
    undefined,
    { code: 'x', msg: '', data: 1 },
  ],
  ['a list', [1], undefined, [1]],
  ['a text', 'ok', undefined, 'ok'],
  [
    'a raw refusal',
    { code: 100, msg: '', data: 1 },
    { raw: true },
    { code: 100, msg: '', data: 1 },
  ],
])('%s answers what it holds', async (_, body, options, result) => {
  const page = await openPage()
  answer = { body }
  await expect(page.request.get('/a', options)).resolves.toEqual(result)
  expect(page.unauthorized).not.toHaveBeenCalled()
})

test.each(['<!doctype html><h1>Wi-Fi</h1>', '{"code":0,"msg":"","da', ''])(
  '%o counts as no success',
  async (text) => {
    const page = await openPage()
    answer = { text }
    await expect(page.request.post('/a')).rejects.toThrow('网络异常，请检查网络连接')
  },
)

test('a call carries the client, the token and its own body, whatever the options say', async () => {
  const page = await openPage()
  page.setAuthToken('secret')
  answer = { body: [] }
  await page.request.post(
    '/a',
    { b: 1 },
    { headers: { 'X-Platform': 'tv' }, data: 2, params: { q: '一' } },
  )
  await page.request.get('/a', { skipAuth: true })
  await page.request.get('http://elsewhere.example/a')

  const version = buildSettings.version
  expect(seen[0]).toMatchObject({ method: 'POST', url: `/api/a?q=${encodeURIComponent('一')}` })
  expect(seen[0]?.body).toBe('{"b":1}')
  expect(seen[0]?.headers).toMatchObject({
    'x-author': 'Lumora',
    'x-version': version,
    'x-platform': 'pc',
    'x-token': 'secret',
    'content-type': 'application/json',
  })
  expect(seen[1]?.headers).not.toHaveProperty('x-token')
  expect(seen[2]?.url).toContain('/api/')
})

test('a silent server and one that is away fail with a sentence, no status and code -1', async () => {
  const page = await openPage()
  answer = { silent: true }
  const late = await page.request.get('/a', { timeout: 30 }).catch((error: unknown) => error)
  expect(late).toMatchObject({ code: -1, status: undefined, message: '请求超时，请稍后重试' })

  const { apiBase } = buildSettings
  buildSettings.apiBase = 'http://127.0.0.1:9'
  const next = await openPage()
  const away = await next.request.get('/a').catch((error: unknown) => error)
  buildSettings.apiBase = apiBase
  expect(away).toMatchObject({ code: -1, message: '网络异常，请检查网络连接' })
})

test('a change without an answer may have been made, and says so; no news is a success', async () => {
  const page = await openPage()
  answer = { silent: true }
  const options = { timeout: 30, silent: true }
  await expect(page.request.post('/a', {}, options)).rejects.toThrow('操作可能已生效')
  const reading = page.request.post('/a', {}, { ...options, isChange: false })
  await expect(reading).rejects.toThrow('请求超时')

  answer = { status: 204, text: '' }
  await expect(page.request.post('/a')).resolves.toBeNull()
})

test('a refusal without words says that the request failed, whatever the fallback', async () => {
  const page = await openPage()
  answer = { body: { code: 7, msg: '', data: null } }
  const refusal = await page.request.get('/a').catch((error: unknown) => error)
  expect(page.getRequestErrorMessage(refusal, '登录失败，请重试')).toBe('请求失败')
})

test('what object storage says in XML isn’t shown to the user', async () => {
  const { ApiError, getRequestErrorMessage } = await openPage()
  const refusal = new ApiError(403, '<?xml version="1.0"?><Error><Code>AccessDenied</Code></Error>')
  expect(getRequestErrorMessage(refusal, '头像上传失败')).toBe('头像上传失败')
})

test('what the log keeps of a failure holds the error code and not the SMS code', async () => {
  const page = await openPage()
  answer = { body: { code: 31, msg: '验证码错误', data: null } }
  await page.request.post('/user/resetMobile', { mobile: '1', code: '482915' }).catch(() => {})
  const [, module, , meta] = bridge.log.write.mock.calls[0] ?? []
  expect(module).toBe('API')
  const kept = redactLogMeta(meta)
  expect(kept).toMatchObject({ code: 31, request: { data: { mobile: '1', code: '***' } } })
})
