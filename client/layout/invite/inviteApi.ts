import { type RequestOptions, request } from '@/client/core/http/request'

export const getInviteLink = (options?: RequestOptions) =>
  request.get<{ invitation_code: string; link: string }>('/user/inviteLink', options)

export const bindInviteCode = (body: { invite_code: string }, options?: RequestOptions) =>
  request.post('/user/bindInvite', body, options)
