import { textsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export const getInviteLink = (options?: RequestOptions) =>
  request
    .get('/user/inviteLink', options)
    .then((answer) => textsOf(answer, 'invitation_code', 'link'))

export const bindInviteCode = (body: { invite_code: string }, options?: RequestOptions) =>
  request.post('/user/bindInvite', body, options)
