import { readPositiveInteger } from '@/client/core/api/readers'
import { type Order, TalentOrderStatus } from '@/client/core/api/talentOrder'
import { isSameNumericUid, numericUidOf } from '@/client/core/im/ids'
import {
  detailStatusOf,
  firstOrderDetail,
  orderTalents,
  orderTalentUid,
} from '@/client/ordering/domain/orderRecords'

type MaybeOrder = Order | null | undefined

const examOrder = 3

/** Games and exams run, and are over, under the same numbers. */
const serviceStatus = (order: MaybeOrder) => detailStatusOf(firstOrderDetail(order?.detail)) ?? 0
export const isOrderRunning = (order: MaybeOrder): boolean =>
  serviceStatus(order) === TalentOrderStatus.ACCEPTED
export const isOrderOver = (order: MaybeOrder): boolean =>
  serviceStatus(order) > TalentOrderStatus.ACCEPTED
/** Others that are over were cancelled, or went to other talents. */
export const isOrderCompleted = (order: MaybeOrder): boolean =>
  serviceStatus(order) === TalentOrderStatus.COMPLETED

export const orderBuyerUid = (order: MaybeOrder): number | null =>
  numericUidOf(order?.uid) ?? numericUidOf(order?.user_uid)

/** Also who has accepted an order that lists no talents. */
export const isTalentOfOrder = (order: MaybeOrder, uid: unknown): boolean =>
  isSameNumericUid(order?.accept_uid, uid) ||
  orderTalents(order).some((talent) => isSameNumericUid(orderTalentUid(talent), uid))

export const belongsToOrder = (order: MaybeOrder, uid: unknown): boolean =>
  isSameNumericUid(orderBuyerUid(order), uid) || isTalentOfOrder(order, uid)

export type OrderRoles = ReturnType<typeof orderRolesOf>

/** What the user is in an order's room, and so what they may do there. */
export function orderRolesOf({
  order,
  orderNo,
  ownUid,
  listedLevel,
  entered,
}: {
  order: MaybeOrder
  orderNo: string
  ownUid: unknown
  /** The user's level in the room's member list: 1 owner, 2 member, 3 audience. */
  listedLevel?: number
  entered: boolean
}) {
  const buyerUid = orderBuyerUid(order)
  const isOrderTalent = isTalentOfOrder(order, ownUid)
  const areKnown = buyerUid !== null && numericUidOf(ownUid) !== null
  const isBuyer = Boolean(order) && (areKnown ? isSameNumericUid(buyerUid, ownUid) : !isOrderTalent)
  const isAudience = Boolean(order) && !isBuyer && !isOrderTalent

  const ownLevel = isBuyer ? 1 : isOrderTalent ? 2 : 3
  const roleLevel = [1, 2, 3].includes(listedLevel ?? 0) ? Number(listedLevel) : ownLevel
  const isManager = entered && !isAudience && (roleLevel < 3 || isBuyer || isOrderTalent)
  const isExam = order?.order_type === examOrder
  const inService = !isExam && !isAudience && isOrderRunning(order)
  const [ofBuyer, ofTalent] = isExam
    ? (['exam-order', 'examiner-order'] as const)
    : (['my-order', 'my-complete'] as const)

  return {
    isBuyer,
    isOrderTalent,
    isAudience,
    isExam,
    roleLevel,
    isManager,
    inService,
    canRenew: orderNo !== '' && inService && isBuyer,
    canNegotiate: orderNo !== '' && inService && isOrderTalent,
    canShare: isOrderTalent,
    /** The order centre's list in which the user finds the order. */
    listKind: isBuyer ? ofBuyer : isOrderTalent ? ofTalent : undefined,
    clubId: readPositiveInteger(order?.club_id) ?? 0,
  }
}
