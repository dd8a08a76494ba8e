import type { OrderListKind } from '@/client/ordering/domain/orderStatus'

/** The lists of the order centre, in the order of their tabs. */
export const orderTabs: { value: OrderListKind; label: string }[] = [
  { value: 'my-order', label: '我的下单' },
  { value: 'my-complete', label: '我的接单' },
  { value: 'exam-order', label: '考生订单' },
  { value: 'examiner-order', label: '考官订单' },
  { value: 'shop-order', label: '商城订单' },
]

/** Of a route's query, which holds what anybody wrote there. */
export const parseOrderListKind = (value: unknown): OrderListKind | undefined =>
  orderTabs.find((tab) => tab.value === value)?.value
