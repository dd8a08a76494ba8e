import { type RequestOptions, request } from '@/client/core/http/request'
import { toScreenPackageInfo } from './records'

/** Ends the user's share on the server, for everybody who watches it. */
export const stopScreenShareSession = (
  room_id: string,
  reason = 'user_stop',
  options?: RequestOptions,
) => request.post('/screen/share/stop', { room_id, reason }, options)

export const getScreenPackageInfo = (options?: RequestOptions) =>
  request.get('/screen/package/info', options).then(toScreenPackageInfo)
