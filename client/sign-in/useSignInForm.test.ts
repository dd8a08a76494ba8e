// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { toast } from 'vue-sonner'
import { requestSmsCode } from '@/client/core/api/user'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { ApiError } from '@/client/core/http/request'
import { CaptchaError, runCaptcha } from './captcha'
import { loginByMobile, loginByPassword } from './signInApi'
import { useSignInForm } from './useSignInForm'

vi.mock('@/client/core/api/user')
vi.mock('./signInApi')
vi.mock('./captcha', async (original) => ({
  ...(await original<typeof import('./captcha')>()),
  runCaptcha: vi.fn(),
}))
vi.mock('vue-sonner', () => ({ toast: { success: vi.fn(), warning: vi.fn(), error: vi.fn() } }))

const texts = (kind: 'success' | 'warning' | 'error') =>
  vi.mocked(toast[kind]).mock.calls.map(([text]) => text)

let form: ReturnType<typeof useSignInForm>
let bridge: FakeAppBridge

beforeEach(async () => {
  vi.clearAllMocks()
  vi.mocked(runCaptcha).mockResolvedValue({ ticket: 't', randstr: 'r' })
  vi.mocked(loginByPassword).mockResolvedValue({ token: 'new' })
  vi.mocked(loginByMobile).mockResolvedValue({ token: 'new' })
  bridge = installFakeAppBridge({ role: 'auth' })
  form = effectScope().run(useSignInForm) as typeof form
  form.mobile.value = '13800138000'
  form.agreed.value = true
  await nextTick()
})

test('only digits up to the limit of the country stay in the field', async () => {
  form.mobile.value = '138-0013 8000x99'
  await nextTick()
  expect(form.mobile.value).toBe('13800138000')
  form.dialCode.value = '852'
  form.mobile.value = '1234567890123456'
  await nextTick()
  expect(form.mobile.value).toHaveLength(15)
  form.dialCode.value = '86'
  await nextTick()
  expect(form.mobile.value).toHaveLength(11)
})

test('a wrong number is told before the missing agreement, and neither runs a captcha', async () => {
  form.agreed.value = false
  form.mobile.value = '123'
  await form.sendCode()
  expect([texts('error'), texts('warning')]).toEqual([['请输入正确的手机号'], []])
  expect(form.wrong.value).toBe('mobile')
  form.mobile.value = '13800138000'
  expect(form.wrong.value).toBeUndefined()
  await form.sendCode()
  expect(texts('warning')).toEqual(['请先阅读并同意用户协议和隐私政策'])
  expect(form.wrong.value).toBe('agreed')
  expect(runCaptcha).not.toHaveBeenCalled()
})

test('a sent code starts the countdown, a closed captcha sends nothing', async () => {
  vi.mocked(runCaptcha).mockRejectedValueOnce(new CaptchaError('', { cancelled: true }))
  await form.sendCode()
  expect(texts('warning')).toEqual(['已取消验证'])
  expect(requestSmsCode).not.toHaveBeenCalled()

  // Pressed again while the server takes its time, the button sends no second code.
  await Promise.all([form.sendCode(), nextTick(form.sendCode)])
  expect(requestSmsCode).toHaveBeenCalledOnce()
  const body = {
    mobile: '13800138000',
    country_code: '86',
    captcha_ticket: 't',
    captcha_randstr: 'r',
  }
  expect(requestSmsCode).toHaveBeenCalledWith(body, expect.anything())
  expect(form.remaining.value).toBe(60)
  expect(form.canSendCode.value).toBe(false)
})

test('the password is sent as typed, but blanks alone are none', async () => {
  form.mode.value = 'password'
  form.password.value = '  '
  expect(form.canSubmit.value).toBe(false)
  await form.submit()
  expect(texts('error')).toEqual(['请输入密码'])
  expect(runCaptcha).not.toHaveBeenCalled()

  form.password.value = ' abc123'
  expect(form.canSubmit.value).toBe(true)
  await form.submit()
  expect(vi.mocked(loginByPassword).mock.calls[0]?.[0]).toMatchObject({ password: ' abc123' })
  expect(bridge.auth.setSession).toHaveBeenCalledWith({ token: 'new' })
  expect(bridge.auth.enterMain).toHaveBeenCalledOnce()
})

test.each([
  ['the server refuses', () => vi.mocked(loginByMobile).mockRejectedValue(new Error('验证码错误'))],
  [
    'the server refuses without words',
    () => vi.mocked(loginByMobile).mockRejectedValue(new ApiError(7, '请求失败')),
  ],
  ['no token comes back', () => vi.mocked(loginByMobile).mockResolvedValue('<html>' as never)],
])('when %s the form stays filled and says why', async (_, prepare) => {
  prepare()
  form.code.value = '1234'
  await form.submit()
  expect(texts('error')).toEqual([expect.stringMatching(/^(验证码错误|登录失败，请重试)$/)])
  expect([form.code.value, form.submitting.value]).toEqual(['1234', false])
  expect(bridge.auth.setSession).not.toHaveBeenCalled()
})
