import type { PayParams } from '@/client/core/api/currency'
import { toRows } from '@/client/core/api/lists'
import {
  presentNumbersOf,
  type RawRecord,
  readPositiveInteger,
  textsOf,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export const renewOrder = (
  body: { order_no: string; quantity: number } & PayParams,
  options?: RequestOptions,
) =>
  request
    .post('/talent/renewOrder', body, options)
    .then((answer) => presentNumbersOf(answer, 'pay_price', 'quantity'))

export const createRefundNegotiation = (
  body: { order_no: string; content: string; refund_amount: number },
  options?: RequestOptions,
) => request.post('/talent/createNegotiation', body, options)

export const acceptRefundNegotiation = (
  body: { negotiation_id: number },
  options?: RequestOptions,
) => request.post('/talent/acceptNegotiation', body, options)

export const rejectRefundNegotiation = (
  body: { negotiation_id: number; reply?: string },
  options?: RequestOptions,
) => request.post('/talent/rejectNegotiation', body, options)

/** Somebody who can be invited into an order's room. */
export type UserSearchItem = NonNullable<ReturnType<typeof toUserSearchItem>>
function toUserSearchItem(record: RawRecord) {
  const uid = readPositiveInteger(record.uid)
  return uid ? { uid, ...textsOf(record, 'nickname', 'avatar', 'custom_id') } : undefined
}

export const searchUsers = (
  query: { keyword: string },
  options?: RequestOptions,
): Promise<UserSearchItem[]> =>
  request.get('/user/search', { ...options, params: query }).then(toRows(toUserSearchItem))
