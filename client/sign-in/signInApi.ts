import { textsOf } from '@/client/core/api/readers'
import type { MobileWithCode } from '@/client/core/api/user'
import { type RequestOptions, request } from '@/client/core/http/request'

export interface PasswordLoginBody {
  username: string
  password: string
  country_code: string
  captcha_ticket: string
  captcha_randstr: string
}

export type SignInResult = ReturnType<typeof toSignInResult>
const toSignInResult = (answer: unknown) => textsOf(answer, 'token')

export const loginByMobile = (body: MobileWithCode, options?: RequestOptions) =>
  request.post('/user/mobileLogin', body, { ...options, isChange: false }).then(toSignInResult)

export const loginByPassword = (body: PasswordLoginBody, options?: RequestOptions) =>
  request.post('/user/login', body, { ...options, isChange: false }).then(toSignInResult)
