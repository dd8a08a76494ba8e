import { toCheckedList } from '@/client/core/api/checkedRows'
import { type RequestOptions, request } from '@/client/core/http/request'
import { OrderListKind } from '@/client/ordering/domain/orderStatus'
import { orderRecord } from './schema'

interface OrderListQuery {
  /** A value of `OrderListKind`. */
  category: number
  page: number
  size: number
  status?: number
  keyword?: string
}

/** Only a customer's own orders are searched by more than their number. */
export function buildOrderListParams({ keyword, ...query }: OrderListQuery) {
  const text = keyword?.trim() || undefined
  return query.category === OrderListKind['my-order']
    ? { ...query, keyword: text }
    : { ...query, order_no: text }
}

export const getOrderList = (
  params: ReturnType<typeof buildOrderListParams>,
  options?: RequestOptions,
) => request.get('/user/orderList', { ...options, params }).then(toCheckedList(orderRecord))
