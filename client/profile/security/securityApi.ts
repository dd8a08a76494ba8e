import type { MobileWithCode } from '@/client/core/api/user'
import { type RequestOptions, request } from '@/client/core/http/request'

export const resetMobile = (body: MobileWithCode, options?: RequestOptions) =>
  request.post('/user/resetMobile', body, options)

export const resetPassword = (body: { password: string }, options?: RequestOptions) =>
  request.post('/user/resetPwd', body, options)
