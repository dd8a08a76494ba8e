import { numberOf, type RawRecord, readNumber, readObject } from '@/client/core/api/readers'
import { priceUnitLabel } from './labels'
import { countOrderCompanions, firstOrderDetail, orderTalents } from './orderRecords'
import { positiveOr, roundToHalf } from './quantities'

type Order = RawRecord | null | undefined

/** What a renewal of the order is priced by. */
export type OrderPricingInfo = NonNullable<ReturnType<typeof orderPricing>>
export function orderPricing(order: Order) {
  if (!order) return null
  const detail = firstOrderDetail(order.detail)
  const detailFirst = (name: string) => readNumber(detail?.[name]) ?? readNumber(order[name])
  const priceType = detailFirst('price_type') ?? 1
  const price = Math.max(0, detailFirst('price') ?? 0)
  const addPrice = Math.max(0, detailFirst('add_price') ?? 0)
  const quantity = readNumber(order.quantity) ?? readNumber(detail?.quantity) ?? 0
  const companionCount = countOrderCompanions(order)
  const ownPrices = orderTalents(order).map((talent) => numberOf(talent.price))
  return {
    priceType,
    unitLabel: priceUnitLabel(priceType),
    currentQuantity: Math.max(0, roundToHalf(quantity)),
    /** One unit for all companions. */
    unitSum: ownPrices.some((own) => own > 0)
      ? ownPrices.reduce((sum, own) => sum + positiveOr(own, price) + addPrice, 0)
      : (price + addPrice) * companionCount,
    companionCount,
    price,
    addPrice,
  }
}

/** How much service the order holds by now: "1.5 小时". */
export function orderQuantityText(order: Order): string | undefined {
  const pricing = orderPricing(order)
  return pricing?.currentQuantity ? `${pricing.currentQuantity} ${pricing.unitLabel}` : undefined
}

export const renewAmount = (unitSum: unknown, quantity: unknown): number =>
  Math.max(0, numberOf(unitSum)) * Math.max(0, numberOf(quantity))

/** A renewal that customer service has made and the customer hasn't paid yet. */
export interface PendingRenewal {
  renewalId: number
  /** "1.5小时" */
  quantityText: string
  amount: number
}

export function parsePendingRenewal(order: Order): PendingRenewal | null {
  const renewal = readObject(order?.pending_renewal)
  const renewalId = numberOf(renewal?.renewal_id)
  const quantity = numberOf(renewal?.quantity)
  const amount = numberOf(renewal?.amount)
  if (Math.min(renewalId, quantity, amount) <= 0) return null
  const priceType = order?.price_type ?? readObject(order?.detail)?.price_type
  const unit = priceUnitLabel(priceType ?? (renewal?.unit === '小时' ? 2 : 1))
  return { renewalId, quantityText: `${quantity}${unit}`, amount }
}
