import { numberOf, trimmedText } from '@/client/core/api/readers'
import { TalentOrderStatus, talentOrderStatusLabels } from '@/client/core/api/talentOrder'
import { detailStatusOf } from './orderRecords'

/** The main status of an order. Each talent's part has a `TalentOrderStatus` of its own. */
export const OrderStatus = {
  PENDING_PAYMENT: 0,
  PAID: 1,
  IN_PROGRESS: 2,
  COMPLETED: 3,
  CANCELLED: 4,
  REFUNDED: 5,
  /** Customer service placed the order; the customer has to confirm and pay it. */
  PENDING_CONFIRM: 6,
} as const
export type OrderStatus = (typeof OrderStatus)[keyof typeof OrderStatus]

const orderStatusLabels: Record<OrderStatus, string> = {
  [OrderStatus.PENDING_PAYMENT]: '待支付',
  [OrderStatus.PAID]: '已下单',
  [OrderStatus.IN_PROGRESS]: '进行中',
  [OrderStatus.COMPLETED]: '已完成',
  [OrderStatus.CANCELLED]: '已取消',
  [OrderStatus.REFUNDED]: '已退款',
  [OrderStatus.PENDING_CONFIRM]: '待确认',
}

/** In exam orders, in place of `TalentOrderStatus`. */
export const ExamOrderStatus = {
  PENDING_ACCEPT: 0,
  IN_EXAM: 1,
  REFUSED: 2,
  CANCELLED: 3,
  PENDING_CLUB_REVIEW: 4,
  COMPLETED: 5,
  FAILED: 6,
} as const
export type ExamOrderStatus = (typeof ExamOrderStatus)[keyof typeof ExamOrderStatus]

const examOrderStatusLabels: Record<ExamOrderStatus, string> = {
  [ExamOrderStatus.PENDING_ACCEPT]: '待接单',
  [ExamOrderStatus.IN_EXAM]: '考试中',
  [ExamOrderStatus.REFUSED]: '已拒单',
  [ExamOrderStatus.CANCELLED]: '已取消',
  [ExamOrderStatus.PENDING_CLUB_REVIEW]: '待俱乐部审核',
  [ExamOrderStatus.COMPLETED]: '已完成',
  [ExamOrderStatus.FAILED]: '未通过',
}

/** The examiner's verdict. */
export const ExamResult = { PASS: 1, FAIL: 2 } as const
export type ExamResult = (typeof ExamResult)[keyof typeof ExamResult]

/** A request that isn't pending is over. */
export const TalentRequestStatus = { PENDING: 0, SELECTED: 1, CANCELLED: 2, EXPIRED: 3 } as const
export type TalentRequestStatus = (typeof TalentRequestStatus)[keyof typeof TalentRequestStatus]

/** The order centre's lists, each with the category that the server knows it by. */
export const OrderListKind = {
  'my-order': 1,
  'my-complete': 2,
  'exam-order': 3,
  'examiner-order': 4,
  'shop-order': 5,
} as const
export type OrderListKind = keyof typeof OrderListKind

type Order = { status?: number | null; status_name?: unknown } | null | undefined

const labelOf = (labels: Record<number, string>, status: unknown): string | null =>
  (typeof status === 'number' && labels[status]) || null

export const orderStatusLabel = (status: unknown) => labelOf(orderStatusLabels, status)

const detailStatusLabels: Record<OrderListKind, Record<number, string>> = {
  'my-order': talentOrderStatusLabels,
  'my-complete': talentOrderStatusLabels,
  'exam-order': examOrderStatusLabels,
  'examiner-order': examOrderStatusLabels,
  'shop-order': {},
}

/** `detail` is the order's first. */
export const orderStatusText = (order: Order, detail: Order, listKind: OrderListKind): string =>
  orderStatusLabel(order?.status) ||
  trimmedText(order?.status_name) ||
  trimmedText(detail?.status_name) ||
  labelOf(detailStatusLabels[listKind], detailStatusOf(detail)) ||
  '—'

interface OrderStatusFilter {
  value: string
  label: string
  /** Absent: orders of every status. */
  status?: OrderStatus
}

const everyStatus: OrderStatusFilter = { value: 'all', label: '全部' }
const filterOf = (status: OrderStatus, label = orderStatusLabels[status]): OrderStatusFilter => ({
  value: `${status}`,
  label,
  status,
})
const shopFilters = [everyStatus, filterOf(OrderStatus.COMPLETED, '交易成功')]
const serviceFilters = [
  everyStatus,
  filterOf(OrderStatus.PENDING_CONFIRM),
  filterOf(OrderStatus.IN_PROGRESS),
  filterOf(OrderStatus.COMPLETED),
]

export const orderStatusFilters = (listKind: OrderListKind): readonly OrderStatusFilter[] =>
  listKind === 'shop-order' ? shopFilters : serviceFilters

export const resolveOrderStatusFilter = (value: string, listKind: OrderListKind) =>
  orderStatusFilters(listKind).find((filter) => filter.value === value)?.status

const hasStatus = (order: Order, status: OrderStatus) => order?.status === status

export const isRefundedOrder = (order: Order) => hasStatus(order, OrderStatus.REFUNDED)

export const isPaidOrder = (order: Order): boolean =>
  [OrderStatus.PAID, OrderStatus.IN_PROGRESS, OrderStatus.COMPLETED].some((status) =>
    hasStatus(order, status),
  )

export const isPendingPaymentOrder = (order: Order) => hasStatus(order, OrderStatus.PENDING_PAYMENT)

export const isPendingConfirmOrder = (order: Order): boolean =>
  !isRefundedOrder(order) &&
  (hasStatus(order, OrderStatus.PENDING_CONFIRM) || trimmedText(order?.status_name) === '待确认')

/** The customer has yet to pay it. */
export const isUnpaidOrder = (order: Order): boolean =>
  isPendingConfirmOrder(order) || isPendingPaymentOrder(order)

/** The order centre offers neither payment nor confirmation for this kind of order. */
export const isOrderTypeOne = (orderType: unknown) => numberOf(orderType) === 1

interface ListedOrder {
  listKind: OrderListKind
  refunded?: boolean
  needsCustomerConfirm?: boolean
  detailStatus: number | null
}

export function canCancelOrder(item: ListedOrder | null | undefined): boolean {
  if (!item || item.refunded) return false
  const { listKind, detailStatus, needsCustomerConfirm = false } = item
  if (listKind === 'my-order') {
    return needsCustomerConfirm || detailStatus === TalentOrderStatus.PENDING_ACCEPT
  }
  return listKind === 'exam-order' && detailStatus === ExamOrderStatus.PENDING_ACCEPT
}
