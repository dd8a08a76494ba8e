import type { PayParams } from '@/client/core/api/currency'
import { rowsIn } from '@/client/core/api/lists'
import { type RequestOptions, request } from '@/client/core/http/request'

export const renewOrder = (
  body: { order_no: string; quantity: number } & PayParams,
  options?: RequestOptions,
) => request.post<{ pay_price?: number; quantity?: number }>('/talent/renewOrder', body, options)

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

/** Whom one can invite into an order room, as the server sends them. */
export async function searchUsers(
  query: { keyword: string },
  options?: RequestOptions,
): Promise<{ list: unknown[] }> {
  const keyword = query.keyword.trim()
  if (!keyword) return { list: [] }
  const answer = await request.get('/user/search', { ...options, params: { keyword } })
  return { list: rowsIn(answer) }
}
