import { plainTextsIn } from '@/client/core/api/lists'
import { type RawRecord, readNumber, readObject, rowsOf, textsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

/** What the buyer wrote about an order. */
export type OrderReview = ReturnType<typeof toOrderReview>
const toOrderReview = (record: RawRecord) => ({
  ...textsOf(record, 'content', 'audit_error', 'created_at'),
  star: readNumber(record.star) ?? 0,
  photos: plainTextsIn(record.photos),
  /** A value of `AuditStatus`. */
  audit_status: readNumber(record.audit_status),
})

interface OrderNo {
  order_no: string
}

export const submitOrderReview = (
  body: OrderNo & { star: number; content?: string; photos?: string[] },
  options?: RequestOptions,
) => request.post('/talent/review', body, options)

export async function getOrderReview(
  query: OrderNo,
  options?: RequestOptions,
): Promise<{ reviews: OrderReview[] }> {
  const order_no = query.order_no.trim()
  if (!order_no) return { reviews: [] }
  const answer = await request.get('/talent/orderReview', { ...options, params: { order_no } })
  return { reviews: rowsOf(readObject(answer)?.reviews ?? answer, toOrderReview) }
}

export const deleteOrderReview = ({ order_no }: OrderNo, options?: RequestOptions) =>
  request.delete('/talent/review', { ...options, data: { order_no: order_no.trim() } })
