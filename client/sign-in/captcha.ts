import { createLogger, logError } from '@/client/core/log/logger'
import { singleFlight } from '@/client/core/session/singleFlight'
import { buildSettings } from '@/shared/buildSettings'

export interface CaptchaResult {
  ticket: string
  randstr: string
}

interface VendorAnswer {
  /** 0 passed, 2 closed by the user. */
  ret: number
  ticket?: string
  randstr?: string
  errorCode?: number
  errorMessage?: string
}

declare global {
  interface Window {
    TencentCaptcha?: new (
      appId: string,
      callback: (answer: VendorAnswer) => void,
    ) => { show(): void }
  }
}

const scriptLimit = 5_000
const answerLimit = 180_000
const logger = createLogger('验证码')

export class CaptchaError extends Error {
  override readonly name = 'CaptchaError'
  /** The user closed the popup. */
  readonly cancelled: boolean
  /** The service can't be used, so the disaster-recovery ticket may stand in. */
  readonly fallbackable: boolean

  constructor(message: string, { cancelled = false, fallbackable = false } = {}) {
    super(message)
    this.cancelled = cancelled
    this.fallbackable = fallbackable
  }
}

/** Only a user who closes the popup or fails its check stops a sign-in; the server judges the rest. */
export async function runCaptcha(): Promise<CaptchaResult> {
  const appId = buildSettings.captchaAppId
  if (!appId) {
    logger.warn('未配置验证码应用 ID，使用容灾票据')
    return captchaFallbackTicket(appId)
  }
  if (!(await ensureSdk())) {
    logger.warn('验证码 SDK 加载失败，改用容灾票据')
    return captchaFallbackTicket(appId)
  }
  try {
    return await showCaptcha(appId)
  } catch (failure) {
    if (!(failure instanceof CaptchaError && failure.fallbackable)) throw failure
    logger.warn('验证码执行异常，改用容灾票据', { message: failure.message })
    return captchaFallbackTicket(appId)
  }
}

const ensureSdk = singleFlight(async (): Promise<boolean> => {
  for (const address of buildSettings.captchaScripts) {
    if (window.TencentCaptcha) break
    await loadCaptchaScript(address).catch((failure) =>
      logError(logger, failure, { action: 'loadSdk', url: address }),
    )
  }
  return window.TencentCaptcha !== undefined
})

export function loadCaptchaScript(address: string): Promise<void> {
  const script = document.createElement('script')
  script.src = address
  script.async = true
  return new Promise<void>((resolve, reject) => {
    const fail = (text: string) => () => reject(new Error(`${text}：${address}`))
    const timer = setTimeout(fail('验证码 SDK 加载超时'), scriptLimit)
    const settle = (outcome: () => void) => () => {
      clearTimeout(timer)
      outcome()
    }
    script.onload = settle(resolve)
    script.onerror = settle(fail('验证码 SDK 加载失败'))
    document.head.append(script)
  }).finally(() => {
    script.onload = null
    script.onerror = null
  })
}

/** The first to come decides: the popup's answer, its silence, or an exception. */
export async function showCaptcha(appId: string): Promise<CaptchaResult> {
  const Captcha = window.TencentCaptcha
  if (!Captcha) throw new CaptchaError('验证码组件未就绪', { fallbackable: true })

  const page = document.documentElement.classList
  page.add('captcha-active')
  let timer: ReturnType<typeof setTimeout> | undefined
  const outcome = await new Promise<() => CaptchaResult>((settle) => {
    timer = setTimeout(() => settle(giveUpWaiting), answerLimit)
    try {
      new Captcha(appId, (answer) => settle(() => judge(answer))).show()
    } catch (failure) {
      settle(() => refuseToOpen(failure))
    }
  })
  clearTimeout(timer)
  page.remove('captcha-active')
  return outcome()
}

function judge({ ret, ticket, randstr, errorCode, errorMessage }: VendorAnswer): CaptchaResult {
  if (ret === 0 && ticket && randstr) {
    logger.info('人机验证通过')
    return { ticket, randstr }
  }
  if (ret === 2) {
    logger.info('用户取消人机验证')
    throw new CaptchaError('已取消验证', { cancelled: true })
  }
  logger.warn('人机验证未通过', { ret, errorCode })
  throw new CaptchaError(errorMessage || '验证失败，请重试')
}

function giveUpWaiting(): never {
  logger.warn('验证码弹窗超时未响应')
  throw new CaptchaError('验证超时，请重试', { fallbackable: true })
}

function refuseToOpen(failure: unknown): never {
  logError(logger, failure, { action: 'showCaptcha' })
  throw new CaptchaError('验证码打开失败，请重试', { fallbackable: true })
}

/** In the form that the captcha service documents for the time when it is away. */
export function captchaFallbackTicket(appId: string): CaptchaResult {
  const id = appId || String(Math.floor(1e8 + Math.random() * 9e8))
  return {
    ticket: `trerror_1001_${id}_${Math.floor(Date.now() / 1000)}`,
    randstr: `@${Math.random().toString(36).slice(2)}`,
  }
}
