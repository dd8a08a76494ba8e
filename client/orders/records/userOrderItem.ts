import { TalentOrderStatus } from '@/client/core/api/talentOrder'
import type { OrderListKind } from '@/client/ordering/domain/orderStatus'
import type { PendingRenewal } from '@/client/ordering/domain/renewals'
import type { MessageChatTarget } from '@/shared/ipc/WindowIpc'
import type { OrderCompanion } from './chatTargets'
import type { ShopOrderDetail } from './shopRow'

/**
 * One row of the order centre. Each kind of row always has the same fields, those without a value
 * as undefined: laid over an older row, a fresh one also removes what is gone.
 */
export interface UserOrderItem {
  orderNo: string
  listKind: OrderListKind
  orderName: string
  guildName: string
  /** Empty in the shop, like the avatar. */
  companionName: string
  companionAvatar: string
  coverUrl?: string
  price: string
  priceUnit: string
  quantity: number
  quantityUnit: string
  actualPayment: string
  /** Of the service or exam: a `TalentOrderStatus` or an `ExamOrderStatus`. */
  detailStatus: number | null
  statusText: string
  createTime: string
  completeTime: string
  /** 0 until the order has its voice room. */
  roomId: number
  clubId?: number
  orderBody?: string
  chatPayload: MessageChatTarget | null

  reviewed?: boolean
  refunded?: boolean
  /** Its service begins once the customer has paid, though its talents may have agreed already. */
  unpaid?: boolean
  /** Others serve on, under the number of a new order. */
  transferred?: boolean
  needsPayment?: boolean
  needsCustomerConfirm?: boolean

  // Services
  companions?: OrderCompanion[]
  companionLabel?: string
  remark?: string
  pendingRenew?: PendingRenewal | null

  // Exams
  productTitle?: string
  productSubtitle?: string
  clubName?: string
  contactRoleLabel?: string
  examLevel?: string
  passLevel?: string
  examPrice?: string
  refuseReason?: string
  examinerRemark?: string
  examAcceptTime?: string
  examEndTime?: string
  examinerPassText?: string
  clubPassText?: string

  shopDetail?: ShopOrderDetail
}

export const isExamRow = ({ listKind }: Pick<UserOrderItem, 'listKind'>): boolean =>
  listKind === 'exam-order' || listKind === 'examiner-order'

export const canReviewOrder = ({ listKind, detailStatus, reviewed }: UserOrderItem): boolean =>
  listKind === 'my-order' && detailStatus === TalentOrderStatus.COMPLETED && !reviewed

export const hasOrderReview = ({ listKind, reviewed }: UserOrderItem): boolean =>
  listKind === 'my-order' && reviewed === true

/** The order waits to be accepted, or was accepted and its room is being made. */
export const awaitsOrderRoom = (row: UserOrderItem): boolean =>
  !row.refunded &&
  !row.needsPayment &&
  row.roomId === 0 &&
  (row.detailStatus === TalentOrderStatus.PENDING_ACCEPT ||
    row.detailStatus === TalentOrderStatus.ACCEPTED)
