import { TalentOrderStatus } from '@/client/core/api/talentOrder'
import { canCancelOrder, ExamOrderStatus } from '@/client/ordering/domain/orderStatus'
import {
  canReviewOrder,
  hasOrderReview,
  isExamRow,
  type UserOrderItem,
} from '../records/userOrderItem'
import type { OrderActionKind } from './actionMeta'

/** What a card asks its list to do with the order. */
export type OrderCardEvent =
  | OrderActionKind
  | 'payment'
  | 'renewPay'
  | 'contact'
  | 'contactService'
  | 'enterRoom'
  | 'review'
  | 'viewReview'

interface OrderCardButton {
  event: OrderCardEvent
  label: string
  /** The order waits for the user; a way out or aside is ghost, the usual next step neither. */
  look?: 'primary' | 'ghost'
}

/** In the order in which they stand on the card. */
export function cardButtons(row: UserOrderItem): OrderCardButton[] {
  const { listKind, detailStatus, needsPayment, needsCustomerConfirm, roomId } = row
  const isServed = !row.refunded && !row.unpaid
  // Games and exams begin and run under the same numbers.
  const isWaiting = isServed && detailStatus === TalentOrderStatus.PENDING_ACCEPT
  const isRunning = isServed && detailStatus === TalentOrderStatus.ACCEPTED
  const canAccept = isWaiting && (listKind === 'examiner-order' || listKind === 'my-complete')
  const canJudge = listKind === 'examiner-order' && detailStatus === ExamOrderStatus.IN_EXAM

  const buttons: [
    isShown: unknown,
    ...button: [OrderCardEvent, string, OrderCardButton['look']?],
  ][] = [
    [needsPayment, 'payment', needsCustomerConfirm ? '确认订单' : '立即支付', 'primary'],
    [row.pendingRenew, 'renewPay', '续单支付', 'primary'],
    [true, 'contact', '联系', 'ghost'],
    [row.clubId, 'contactService', '联系客服', 'ghost'],
    [isRunning, 'enterRoom', roomId ? '进入房间' : '房间创建中'],
    [canAccept, 'accept', '接单', 'primary'],
    [canAccept, 'refuse', '拒单', 'ghost'],
    [canCancelOrder(row), 'cancel', '取消订单', 'ghost'],
    [isRunning && !isExamRow(row), 'endService', '结束服务'],
    [canReviewOrder(row), 'review', '去评价'],
    [hasOrderReview(row), 'viewReview', '查看评价'],
    [canJudge, 'examReviewPass', '通过'],
    [canJudge, 'examReviewFail', '不通过'],
  ]
  return buttons
    .filter(([isShown]) => isShown)
    .map(([, event, label, look]) => ({ event, label, look }))
}
