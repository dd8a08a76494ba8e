// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '@/shared/buildSettings'
import { runCaptcha, showCaptcha } from './captcha'

type Vendor = NonNullable<typeof window.TencentCaptcha>
type Answer = Parameters<ConstructorParameters<Vendor>[1]>[0]

const appId = '1234'
/** The scripts that the page asked for, by address. */
let scripts: HTMLScriptElement[]
const waiting = () => document.documentElement.classList.contains('captcha-active')

function installVendor(show: (answer: (answer: Answer) => void) => void) {
  window.TencentCaptcha = class {
    constructor(
      _appId: string,
      private readonly callback: (answer: Answer) => void,
    ) {}
    show() {
      show(this.callback)
    }
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  scripts = []
  vi.spyOn(document.head, 'append').mockImplementation((script) => {
    scripts.push(script as HTMLScriptElement)
  })
  Object.assign(buildSettings, { captchaAppId: appId, captchaScripts: ['/first.js', '/second.js'] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  window.TencentCaptcha = undefined
})

test.each([
  [{ ret: 2 }, { message: '已取消验证', cancelled: true, fallbackable: false }],
  [
    { ret: 0, ticket: 't' },
    { message: '验证失败，请重试', cancelled: false, fallbackable: false },
  ],
  [
    { ret: 1, errorMessage: '太快了' },
    { message: '太快了', fallbackable: false },
  ],
])('the answer %o stops the sign-in', async (answer, failure) => {
  installVendor((callback) => {
    expect(waiting()).toBe(true)
    callback(answer)
  })
  await expect(runCaptcha()).rejects.toMatchObject(failure)
  expect(waiting()).toBe(false)
})

test('the first outcome wins, and the popup is marked only while it waits', async () => {
  let answer = (_answer: Answer): void => {}
  installVendor((callback) => {
    answer = callback
  })
  const result = showCaptcha(appId)
  expect(waiting()).toBe(true)
  answer({ ret: 0, ticket: 't', randstr: 'r' })
  answer({ ret: 2 })
  await expect(result).resolves.toEqual({ ticket: 't', randstr: 'r' })
  expect(waiting()).toBe(false)
})

test.each([
  ['silence', () => {}],
  [
    'an exception',
    () => {
      throw new Error('broken')
    },
  ],
])('%s ends in the disaster-recovery ticket', async (_, show) => {
  installVendor(show)
  const result = runCaptcha()
  await vi.advanceTimersByTimeAsync(180_000)
  await expect(result).resolves.toMatchObject({
    ticket: expect.stringMatching(/^trerror_1001_1234_\d{10}$/),
    randstr: expect.stringMatching(/^@[0-9a-z]+$/),
  })
})

test('two calls share one load; a script without the constructor leads to the next one', async () => {
  const results = [runCaptcha(), runCaptcha()]
  await vi.advanceTimersByTimeAsync(0)
  expect(scripts.map(({ src }) => src)).toEqual([expect.stringContaining('/first.js')])
  scripts[0]?.onload?.(new Event('load'))
  await vi.advanceTimersByTimeAsync(0)
  installVendor((callback) => callback({ ret: 0, ticket: 't', randstr: 'r' }))
  scripts[1]?.onload?.(new Event('load'))
  await vi.advanceTimersByTimeAsync(0)
  await expect(Promise.all(results)).resolves.toHaveLength(2)
  expect(scripts).toHaveLength(2)
})

test('scripts that fail or stay silent for 5 s are tried again by the next call', async () => {
  for (const _ of [1, 2]) {
    scripts = []
    const result = runCaptcha()
    await vi.advanceTimersByTimeAsync(0)
    scripts[0]?.onerror?.(new Event('error'))
    await vi.advanceTimersByTimeAsync(5_000)
    expect((await result).ticket).toContain('trerror_1001_')
    expect(scripts).toHaveLength(2)
  }
})

test('without an application id nothing is loaded', async () => {
  buildSettings.captchaAppId = ''
  expect((await runCaptcha()).ticket).toMatch(/^trerror_1001_\d{9}_\d{10}$/)
  expect(scripts).toEqual([])
})
