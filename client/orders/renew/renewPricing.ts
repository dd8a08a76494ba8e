import type { StoreCard } from '@/client/core/api/club'
import { formatDiamonds } from '@/client/core/api/currency'
import { type OrderPricingInfo, renewAmount } from '@/client/ordering/domain/renewals'
import { applyStoreCardDiscount } from '@/client/ordering/domain/totals'

/** A renewal that is made already: the payer sees what it adds and costs, and changes nothing. */
export interface LockedRenewal {
  /** "1.5小时" */
  quantityText: string
  /** Before any store card. */
  amount: number
}

interface Renewal {
  pricing: OrderPricingInfo | null
  quantity: number
  locked?: LockedRenewal
  /** Absent: paid by diamonds, or by somebody else. */
  card?: Pick<StoreCard, 'discount'>
}

/** What the renewal costs by itself, and what is due for it. */
export function renewalAmounts({ pricing, quantity, locked, card }: Renewal) {
  const base = locked ? Math.max(0, locked.amount) : renewAmount(pricing?.unitSum, quantity)
  return { base, due: card ? applyStoreCardDiscount(base, card.discount) : base }
}

export function renewalUnitPriceText(pricing: OrderPricingInfo | null): string {
  if (!pricing) return '-'
  const { unitSum, unitLabel, addPrice, companionCount } = pricing
  const parts = [`${formatDiamonds(unitSum)}/${unitLabel}`]
  if (addPrice > 0) parts.push(`含附加 ${formatDiamonds(addPrice)}/人`)
  if (companionCount > 1) parts.push(`${companionCount} 人合计`)
  return parts.join(' · ')
}
