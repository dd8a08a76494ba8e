import { formatDiamonds } from '@/client/core/api/currency'
import { numberOf, rowsOf, toFiniteNumber, trimmedText } from '@/client/core/api/readers'
import { formatDateTime, parseServerTime } from '@/client/core/time/serverTime'
import { priceUnitLabel } from '@/client/ordering/domain/labels'
import { CsOrderStatus, CsRequestStatus } from '../cs-order/csOrderApi'
import type { CsOrder, CsRequest } from '../cs-order/csOrderRecords'
import { mapCsCustomerBrief, mapCsUserBrief } from './csBriefs'

export interface CsDispatchTalent {
  uid: number
  nickname: string
  avatar: string
  levelName: string
  price: number
}

/** The talents of an order; an old row may carry no more than the uid of one. */
function mapCsOrderTalents(row: CsOrder): CsDispatchTalent[] {
  const talents = rowsOf(row.talent, (talent) => ({
    uid: numberOf(talent.uid),
    nickname: trimmedText(talent.nickname),
    avatar: trimmedText(talent.avatar),
    levelName: trimmedText(talent.level_name),
    price: numberOf(talent.price),
  })).filter(({ uid, nickname }) => uid > 0 || nickname)
  const uid = numberOf(row.talent_uid)
  if (talents.length > 0 || uid <= 0) return talents
  return [{ ...mapCsUserBrief(null, uid), levelName: '', price: 0 }]
}

/** An order in service, as the dispatch centre shows it. */
export type CsDispatchOrderItem = ReturnType<typeof mapCsDispatchOrder>
export function mapCsDispatchOrder(row: CsOrder) {
  const status = toFiniteNumber(row.status, -1)
  const payPriceValue = toFiniteNumber(row.pay_price, numberOf(row.order_price))
  const quantityValue = numberOf(row.quantity)
  const priceType = row.price_type == null ? undefined : numberOf(row.price_type)
  return {
    orderNo: trimmedText(row.order_no),
    title: trimmedText(row.title) || '陪玩订单',
    body: trimmedText(row.body),
    gameLogo: trimmedText(row.game_logo) || trimmedText(row.cover) || trimmedText(row.game_icon),
    status,
    statusText: trimmedText(row.status_name) || '-',
    payType: numberOf(row.pay_type),
    payTypeName: trimmedText(row.pay_type_name),
    payPriceValue,
    totalPrice: formatDiamonds(payPriceValue),
    quantityValue,
    priceType,
    quantityText: quantityValue > 0 ? `${quantityValue}${priceUnitLabel(priceType)}` : '-',
    addPrice: numberOf(row.add_price),
    unitPrice: unitPriceOf(row),
    orderTime: formatDateTime(row.order_time),
    payTime: formatDateTime(row.pay_time),
    remark: trimmedText(row.remark),
    buyer: mapCsUserBrief(row.user, numberOf(row.uid)),
    talents: mapCsOrderTalents(row),
    /** Above 0: customer service placed the order. */
    csUid: numberOf(row.cs_uid),
    csNickname: trimmedText(row.cs_nickname),
    companionType: toFiniteNumber(row.companion_type, 1),
    serviceId: numberOf(row.service_id),
    clubId: numberOf(row.club_id),
    transferFrom: trimmedText(row.transfer_from),
    transferTo: trimmedText(row.transfer_to),
    transferCount: numberOf(row.transfer_count),
    /** A renewal waits for the buyer to pay it. */
    pendingRenewal: row.pending_renewal === true,
    canOperate: status === CsOrderStatus.IN_SERVICE,
    raw: row,
  }
}

/** A request that waits for talents, as the dispatch centre shows it. */
export type CsDispatchRequestItem = ReturnType<typeof mapCsDispatchRequest>
export function mapCsDispatchRequest(row: CsRequest) {
  const status = toFiniteNumber(row.status, -1)
  const amount = numberOf(row.total_price ?? row.amount)
  const quantity = numberOf(row.quantity)
  return {
    requestId: numberOf(row.id),
    status,
    statusText: trimmedText(row.status_name) || '待接单',
    clubId: numberOf(row.club_id),
    serviceId: numberOf(row.service_id),
    gameName: trimmedText(row.game_name) || trimmedText(row.title),
    serviceTitle: trimmedText(row.service_name) || trimmedText(row.body),
    amount,
    amountText: amount > 0 ? formatDiamonds(amount) : '',
    buyer: mapCsCustomerBrief(row.buyer, numberOf(row.uid)),
    talents: (row.talents ?? []).map((talent) =>
      mapCsCustomerBrief(talent, numberOf(talent.talent_uid)),
    ),
    companionCount: companionCountOf(row),
    companionType: toFiniteNumber(row.companion_type, 1),
    quantity,
    /** This list counts in rounds, whatever the service. */
    quantityText: quantity > 0 ? `${quantity}局` : '-',
    unitPrice: numberOf(row.unit_price),
    addPrice: numberOf(row.add_price),
    talentGender: numberOf(row.talent_gender),
    remark: trimmedText(row.remark),
    expireText: formatDateTime(row.expire_at),
    expireAtMs: parseServerTime(row.expire_at) ?? 0,
    createdAt: formatDateTime(row.created_at),
    csUid: numberOf(row.cs_uid),
    csNickname: trimmedText(row.cs_nickname),
    /** Above 0: paid with an experience voucher. */
    couponId: numberOf(row.coupon_id),
    /** The order that was published again by this request. */
    transferFromOrderNo: trimmedText(row.transfer_from_order_no),
    canOperate: status === CsRequestStatus.PENDING_ACCEPT,
    raw: row,
  }
}

const companionCountOf = (row: CsOrder | CsRequest) =>
  toFiniteNumber(row.companion_count, toFiniteNumber(row.companion_type, 1))

/** What one companion costs for one round or hour; rows without it tell it by the whole price. */
function unitPriceOf(row: CsOrder): number {
  const price = numberOf(row.price)
  const quantity = numberOf(row.quantity)
  if (price > 0) return price
  if (quantity <= 0) return 0
  const share = numberOf(row.order_price) / quantity / Math.max(1, companionCountOf(row))
  return Math.max(0, share - numberOf(row.add_price))
}
