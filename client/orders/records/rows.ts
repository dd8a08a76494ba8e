import type { OrderListKind } from '@/client/ordering/domain/orderStatus'
import { mapExamOrderRow } from './examRow'
import type { OrderRecord } from './schema'
import { mapServiceOrderRow } from './serviceRow'
import { mapShopOrderRow } from './shopRow'
import type { UserOrderItem } from './userOrderItem'

/** An order as the order centre's list of that kind shows it. */
export function mapOrderRow(order: OrderRecord, kind: OrderListKind): UserOrderItem {
  switch (kind) {
    case 'shop-order':
      return mapShopOrderRow(order)
    case 'exam-order':
    case 'examiner-order':
      return mapExamOrderRow(order, kind)
    default:
      return mapServiceOrderRow(order, kind)
  }
}
