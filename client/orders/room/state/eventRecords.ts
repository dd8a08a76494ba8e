import {
  numbersOf,
  type RawRecord,
  readNumber,
  readPositive,
  trimmedText,
} from '@/client/core/api/readers'
import { scalarText } from '@/client/core/im/customMessage'
import { priceUnitLabel } from '@/client/ordering/domain/labels'
import { idText } from '@/shared/utils/imUserId'
import { isolated } from '@/shared/utils/isolated'

/** The events of an order that its room's group is told. */

export const orderNoOfEvent = ({ order_no, orderNo, order_id, orderId }: RawRecord): string =>
  idText(order_no ?? orderNo ?? order_id ?? orderId)

/** An empty name stays empty: it was sent so. */
const nameOf = (nickname: unknown, missing: string) =>
  ['string', 'number'].includes(typeof nickname) ? String(nickname) : missing

/** One member's word that the service may end. */
export type OrderEndConfirmation = NonNullable<ReturnType<typeof parseOrderEndConfirmation>>
export function parseOrderEndConfirmation(data: RawRecord) {
  const order_no = orderNoOfEvent(data)
  const uid = readPositive(data.uid)
  if (!order_no || !uid) return
  return {
    order_no,
    uid,
    nickname: nameOf(data.nickname, '成员'),
    /** "user" the buyer, "talent" one of the talents. */
    role: scalarText(data.role),
    /** As it was sent. */
    time: scalarText(data.time),
  }
}

/** A talent's offer to give a part of the money back; amounts are diamonds. */
export type OrderNegotiation = NonNullable<ReturnType<typeof parseOrderNegotiation>>
export function parseOrderNegotiation(data: RawRecord) {
  const order_no = orderNoOfEvent(data)
  const negotiation_id = readPositive(data.negotiation_id)
  const uid = readPositive(data.uid)
  if (!order_no || !negotiation_id || !uid) return
  return {
    negotiation_id,
    order_no,
    /** The talent's. */
    uid,
    nickname: nameOf(data.nickname, '达人'),
    content: scalarText(data.content),
    ...numbersOf(data, 'refund_amount', 'share_amount'),
  }
}

export type OrderRenewEvent = NonNullable<ReturnType<typeof parseOrderRenewEvent>>
export function parseOrderRenewEvent(data: RawRecord, seq = '') {
  const order_no = orderNoOfEvent(data)
  const quantity = readPositive(data.quantity)
  if (!order_no || !quantity) return
  const price_type = readNumber(data.price_type) ?? 1
  return {
    order_no,
    /** What was added. */
    quantity,
    price_type,
    unit: trimmedText(data.unit) || priceUnitLabel(price_type),
    /** `operator_uid` is the one who renewed, 0 when unknown. */
    ...numbersOf(data, 'amount', 'operator_uid'),
    nickname: nameOf(data.nickname, '买家'),
    time: scalarText(data.time),
    seq,
  }
}

export const renewalText = ({ nickname, quantity, unit }: OrderRenewEvent): string =>
  `${isolated(nickname.trim() || '买家')} 续单了 ${quantity}${unit}，服务继续~`
