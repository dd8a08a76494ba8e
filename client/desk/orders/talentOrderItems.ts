import {
  numberOf,
  type RawRecord,
  readFirstText,
  readObject,
  toFiniteNumber,
  trimmedText,
} from '@/client/core/api/readers'
import {
  TalentOrderRole,
  TalentOrderStatus,
  talentOrderStatusLabels,
} from '@/client/core/api/talentOrder'
import { imUserIdOf, numericUidOf } from '@/client/core/im/ids'
import { formatDateTime } from '@/client/core/time/serverTime'
import { priceUnitLabel, withCompanions } from '@/client/ordering/domain/labels'
import { isPendingConfirmOrder } from '@/client/ordering/domain/orderStatus'
import { parsePendingRenewal } from '@/client/ordering/domain/renewals'
import { firstAmountOf } from '@/client/ordering/domain/totals'
import type { MessageChatTarget } from '@/shared/ipc/WindowIpc'
import { idText } from '@/shared/utils/imUserId'
import { normalizeMessageChatTarget } from '@/shared/utils/messageChatTarget'
import {
  canCancelAsBuyer,
  detailOf,
  type OrderTalent,
  orderCompanionCount,
  orderDisplayTitle,
  orderRemarkOf,
  orderTalentsOf,
  talentOrderStatusOf,
} from './talentOrderRows'

/** An order as the order drawer shows it, from the side of its buyer or of its talent. */
export type TalentOrderListItem = ReturnType<typeof toTalentOrderListItem>

/** Nothing for a row that names no order. */
export const mapTalentOrderListItem = (row: RawRecord, role: TalentOrderRole) =>
  trimmedText(row.order_no) ? toTalentOrderListItem(row, role) : undefined

function toTalentOrderListItem(row: RawRecord, role: TalentOrderRole) {
  const isBuyer = role === TalentOrderRole.BUYER
  const status = talentOrderStatusOf(row)
  const peer = orderChatPeer(row, role)
  const talents = orderTalentsOf(row)
  const known: OrderTalent = { ...peer, uid: numericUidOf(row.talent_uid) ?? undefined }
  return {
    orderNo: trimmedText(row.order_no),
    title: orderDisplayTitle(row),
    peer,
    status,
    statusText:
      trimmedText(row.status_name) || (status === null ? '-' : talentOrderStatusLabels[status]),
    quantity: quantityText(row, orderCompanionCount(row, talents.length)),
    /** In diamonds. */
    totalPrice: totalPriceOf(row, role),
    createdAt: formatDateTime(row.order_time ?? row.created_at),
    completedAt: formatDateTime(row.finish_time ?? row.end_time),
    /** 0 until the order has its voice room. */
    roomId: numberOf(row.room_id),
    clubId: numberOf(row.club_id),
    needsCustomerConfirm: isBuyer && isPendingConfirmOrder(row),
    remark: orderRemarkOf(row),
    orderTalents: talents.length || !isBuyer ? talents : [known],
    pendingRenew: isBuyer ? parsePendingRenewal(row) : null,
    /** As the server sent it. */
    raw: row,
  }
}

function quantityText(row: RawRecord, companions: number): string {
  const detail = detailOf(row)
  const quantity = toFiniteNumber(row.quantity ?? detail.quantity ?? 1, 1)
  const unit = priceUnitLabel(row.price_type ?? detail.price_type)
  return withCompanions(`${quantity}${unit}`, companions)
}

/** What the buyer paid or the talent earned; until then, when that may say 0, what the order costs. */
function totalPriceOf(row: RawRecord, role: TalentOrderRole): number {
  const settled = role === TalentOrderRole.BUYER ? 'pay_price' : 'settle_price'
  return (
    firstAmountOf(row, settled, 'total_price', 'pay_price', 'order_price', 'price') ??
    numberOf(detailOf(row).price)
  )
}

/** The other party: the buyer for a talent, the talent for a buyer. */
export function orderChatPeer(row: RawRecord, role: TalentOrderRole) {
  const [side, unknown] = role === TalentOrderRole.TALENT ? ['buyer', '用户'] : ['talent', '达人']
  const chat = readObject(row.chat)
  return {
    name:
      readFirstText(row[`${side}_nickname`], row.chat_nickname, row.nickname, chat?.name) ??
      unknown,
    avatar: readFirstText(row[`${side}_avatar`], row.chat_avatar, row.avatar, chat?.avatar) ?? '',
  }
}

/** Null: the other party can't be written to. */
export function orderChatTarget(row: RawRecord, role: TalentOrderRole): MessageChatTarget | null {
  const chat = readObject(row.chat) ?? {}
  const peer = orderChatPeer(row, role)
  const isTalent = role === TalentOrderRole.TALENT
  const peerUid =
    numericUidOf(isTalent ? (row.buyer_uid ?? row.uid) : (row.talent_uid ?? row.talent_id)) ??
    numericUidOf(row.chat_uid)
  const im_user_id = imUserIdOf({
    im_user_id: idText(chat.im_user_id) || idText(row.im_user_id) || row.im_uid,
    uid: peerUid ?? row.chat_uid,
  })
  return normalizeMessageChatTarget({
    im_user_id,
    uid: numericUidOf(chat.uid) ?? peerUid ?? numericUidOf(im_user_id),
    name: trimmedText(chat.name) || peer.name,
    avatar: trimmedText(chat.avatar) || peer.avatar,
  })
}

export type TalentOrderAction = 'accept' | 'refuse' | 'cancel' | 'endService'

/** What the user can do about an order now, seen from one of its sides. */
export function canActOn(
  order: TalentOrderListItem,
  action: TalentOrderAction,
  role: TalentOrderRole,
): boolean {
  if (action === 'cancel') return canCancelAsBuyer(order, role)
  if (action === 'endService') return order.status === TalentOrderStatus.ACCEPTED
  return role === TalentOrderRole.TALENT && order.status === TalentOrderStatus.PENDING_ACCEPT
}

export const awaitsRoom = ({ status, roomId }: TalentOrderListItem): boolean =>
  status === TalentOrderStatus.ACCEPTED && roomId <= 0
