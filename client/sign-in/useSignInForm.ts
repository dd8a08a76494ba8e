import { computed, ref, watch } from 'vue'
import { requestSmsCode } from '@/client/core/api/user'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { isApiError, realAuthRequiredCode, unexplained } from '@/client/core/http/apiError'
import { getRequestErrorMessage, setAuthToken } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { createLogger, logError } from '@/client/core/log/logger'
import { normalizeDialCode, phoneLengthLimit, validatePhoneNumber } from '@/client/core/phone/phone'
import { CaptchaError, type CaptchaResult, runCaptcha } from './captcha'
import { loginByMobile, loginByPassword, type SignInResult } from './signInApi'
import { useDigits } from './useDigits'
import { useSmsCountdown } from './useSmsCountdown'

export const passwordLimit = 64
const codeLimit = 6
const shortestCode = 4

/** The form tells of its failures itself. */
const options = { skipAuth: true, silent: true }
const logger = createLogger('认证')

export function useSignInForm() {
  const mode = ref<'sms' | 'password'>('sms')
  const dialCode = ref('86')
  const mobile = useDigits(() => phoneLengthLimit(dialCode.value))
  const code = useDigits(codeLimit)
  const password = ref('')
  const agreed = ref(false)
  const submitting = ref(false)
  const captchaRunning = ref(false)
  const sendingCode = ref(false)
  const countdown = useSmsCountdown()

  /** What the last complaint was about, until something is changed. */
  const wrong = ref<'mobile' | 'code' | 'password' | 'agreed'>()
  watch(
    [mode, dialCode, mobile, code, password, agreed],
    () => {
      wrong.value = undefined
    },
    { flush: 'sync' },
  )
  function complain(about: typeof wrong.value, text: string, kind: 'error' | 'warning' = 'error') {
    wrong.value = about
    showToast(text, kind)
  }

  const canSendCode = computed(
    () => countdown.canSend.value && !captchaRunning.value && !sendingCode.value,
  )
  const canSubmit = computed(
    () =>
      agreed.value &&
      !validatePhoneNumber(mobile.value, dialCode.value) &&
      (mode.value === 'password' ? hasPassword() : hasCode()) &&
      !submitting.value &&
      !captchaRunning.value,
  )
  /** The captcha's script may take seconds to come. */
  const busy = computed(() => submitting.value || (captchaRunning.value && !sendingCode.value))
  const hasPassword = () => password.value.trim() !== ''
  const hasCode = () => code.value.length >= shortestCode

  function checkPhone(): boolean {
    const problem = validatePhoneNumber(mobile.value, dialCode.value)
    if (problem) complain('mobile', problem)
    return !problem
  }

  function checkAgreement(): boolean {
    if (!agreed.value) complain('agreed', '请先阅读并同意用户协议和隐私政策', 'warning')
    return agreed.value
  }

  /** What the API wants of a passed captcha; nothing when the user must try again. */
  async function passCaptcha() {
    captchaRunning.value = true
    try {
      return toCaptchaFields(await runCaptcha())
    } catch (failure) {
      logError(logger, failure, { action: 'captcha' })
      const cancelled = failure instanceof CaptchaError && failure.cancelled
      if (cancelled) showToast('已取消验证', 'warning')
      else showToast('验证失败，请重试', 'error')
    } finally {
      captchaRunning.value = false
    }
  }

  async function sendCode(): Promise<void> {
    if (!canSendCode.value || !checkPhone() || !checkAgreement()) return
    sendingCode.value = true
    try {
      const captcha = await passCaptcha()
      if (!captcha || !checkPhone()) return
      await requestSmsCode({ ...phone(), ...captcha }, options)
      countdown.start()
      showToast('验证码已发送', 'success')
      logger.info('验证码已发送')
    } catch (failure) {
      showToast(reasonOf(failure, '验证码发送失败'), 'error')
      logError(logger, failure, { action: 'sendSmsCode' })
    } finally {
      sendingCode.value = false
    }
  }

  const phone = () => ({ mobile: mobile.value, country_code: normalizeDialCode(dialCode.value) })

  async function submit(): Promise<void> {
    if (submitting.value || captchaRunning.value || !checkPhone() || !checkAgreement()) return
    await (mode.value === 'password' ? signInByPassword() : signInByCode())
  }

  async function signInByPassword(): Promise<void> {
    if (!hasPassword()) return complain('password', '请输入密码')
    const captcha = await passCaptcha()
    if (!captcha) return
    const { mobile: username, country_code } = phone()
    // Sent as typed: blanks at the ends belong to the password.
    const body = { username, password: password.value, country_code, ...captcha }
    await signIn('passwordLogin', '密码登录成功', () => loginByPassword(body, options))
  }

  async function signInByCode(): Promise<void> {
    if (!hasCode()) return complain('code', '请输入短信验证码')
    const body = { ...phone(), code: code.value }
    await signIn('mobileLogin', '登录成功', () => loginByMobile(body, options))
  }

  async function signIn(action: string, text: string, call: () => Promise<SignInResult>) {
    submitting.value = true
    try {
      const token = (await call())?.token
      if (!token) throw new Error('登录失败，请重试')
      showToast('登录成功', 'success')
      logger.info(text)
      await enterWith(token)
    } catch (failure) {
      // By now the user may look at the other form.
      const secret = action === 'passwordLogin' ? 'password' : 'code'
      complain(isRefusal(failure) ? secret : undefined, reasonOf(failure, '登录失败，请重试'))
      logError(logger, failure, { action })
    } finally {
      submitting.value = false
    }
  }

  return {
    mode,
    dialCode,
    mobile,
    code,
    password,
    agreed,
    wrong,
    submitting,
    busy,
    sendingCode,
    remaining: countdown.remaining,
    canSendCode,
    canSubmit,
    sendCode,
    submit,
  }
}

/** Whether the server has judged what was entered; trouble on the way says nothing about it. */
const isRefusal = (failure: unknown) =>
  isApiError(failure) &&
  failure.code > 0 &&
  failure.code !== realAuthRequiredCode &&
  failure.status === undefined

/** A refusal without words is told in the form's own. */
function reasonOf(failure: unknown, ownWords: string): string {
  const reason = getRequestErrorMessage(failure, ownWords)
  return reason === unexplained ? ownWords : reason
}

const toCaptchaFields = ({ ticket, randstr }: CaptchaResult) => ({
  captcha_ticket: ticket,
  captcha_randstr: randstr,
})

async function enterWith(token: string): Promise<void> {
  setAuthToken(token)
  const auth = getAppBridge()?.auth
  await auth?.setSession({ token })
  await auth?.enterMain()
}
