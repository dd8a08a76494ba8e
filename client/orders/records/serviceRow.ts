import { DIAMOND } from '@/client/core/api/currency'
import { numberOf, readNumber, readPositiveInteger, readText } from '@/client/core/api/readers'
import { resolveAvatarUrl } from '@/client/core/identity/pictures'
import { companionTypeName, normalizeCompanionType } from '@/client/ordering/domain/companionTypes'
import { priceUnitLabel } from '@/client/ordering/domain/labels'
import {
  detailTalents,
  firstOrderDetail,
  joinTalentNames,
} from '@/client/ordering/domain/orderRecords'
import {
  isOrderTypeOne,
  isPendingConfirmOrder,
  isPendingPaymentOrder,
} from '@/client/ordering/domain/orderStatus'
import { parsePendingRenewal } from '@/client/ordering/domain/renewals'
import { orderCompanions } from './chatTargets'
import { firstAmount, firstText, payment, servedOrderFields } from './rowFields'
import type { OrderRecord } from './schema'
import type { UserOrderItem } from './userOrderItem'

export function mapServiceOrderRow(
  order: OrderRecord,
  kind: 'my-order' | 'my-complete',
): UserOrderItem {
  const detail = firstOrderDetail(order.detail)
  const unit = priceUnitLabel(detail?.price_type)
  const price = firstAmount(detail?.price, order.order_price)
  const name = [readText(order.game_name) ?? readText(order.title), readText(order.body)]
  return {
    ...servedOrderFields(order, kind),
    ...(kind === 'my-order' ? buyerFields(order, price) : talentFields(order, price)),
    orderName: name.filter(Boolean).join(': ') || '—',
    guildName: firstText(order.club_name, order.order_type_name),
    coverUrl: readText(order.game_logo) ?? readText(order.cover),
    price,
    priceUnit: `${DIAMOND.name}/${unit}`,
    quantity: order.quantity ?? readNumber(detail?.quantity) ?? 1,
    quantityUnit: unit,
    companionLabel: companionLabel(order),
    remark: readText(order.remark) ?? readText(detail?.remark),
  }
}

function buyerFields(order: OrderRecord, price: string) {
  const companions = orderCompanions(order)
  const payable = !isOrderTypeOne(order.order_type)
  const needsCustomerConfirm = payable && isPendingConfirmOrder(order)
  return {
    companions,
    companionName: joinTalentNames(companions),
    companionAvatar: companions[0]?.avatar ?? '',
    actualPayment: payment(order, price),
    needsCustomerConfirm,
    needsPayment: needsCustomerConfirm || (payable && isPendingPaymentOrder(order)),
    pendingRenew: parsePendingRenewal(order),
  }
}

/** Whoever served the order sees the buyer, and what was earned once it is settled. */
function talentFields(order: OrderRecord, price: string) {
  const settled = numberOf(order.settle_price)
  return {
    companionName: readText(order.chat_nickname) ?? '用户',
    companionAvatar: resolveAvatarUrl(order.chat_avatar),
    actualPayment: settled > 0 ? `${settled}` : payment(order, price),
    pendingRenew: null,
  }
}

function companionLabel(order: OrderRecord): string | undefined {
  const detail = firstOrderDetail(order.detail)
  const count =
    readPositiveInteger(order.companion_count) ??
    readPositiveInteger(detail?.companion_count) ??
    readPositiveInteger(order.companion_type) ??
    readPositiveInteger(detail?.companion_type) ??
    detailTalents(detail).length
  return normalizeCompanionType(count) ? companionTypeName(count) : undefined
}
