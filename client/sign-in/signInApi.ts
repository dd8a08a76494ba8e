import type { MobileWithCode } from '@/client/core/api/user'
import { type RequestOptions, request } from '@/client/core/http/request'

export interface PasswordLoginBody {
  username: string
  password: string
  country_code: string
  captcha_ticket: string
  captcha_randstr: string
}

export interface SignInResult {
  token: string
}

export const loginByMobile = (body: MobileWithCode, options?: RequestOptions) =>
  request.post<SignInResult>('/user/mobileLogin', body, { ...options, isChange: false })

export const loginByPassword = (body: PasswordLoginBody, options?: RequestOptions) =>
  request.post<SignInResult>('/user/login', body, { ...options, isChange: false })
