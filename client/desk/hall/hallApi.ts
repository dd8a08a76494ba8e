import { presentTextsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

/** Where a club's talents hear of new requests. */
export const getAcceptOrderRoom = (club_id: number, options?: RequestOptions) =>
  request
    .get('/club/acceptOrderRoom', { ...options, params: { club_id } })
    .then((answer) => presentTextsOf(answer, 'im_group_id'))
