import { clampQuantity } from '@/client/ordering/domain/quantities'

interface EstimateBasis {
  quantity: number
  unit: string
  /** What a talent gets who has no price of their own. */
  unitPrice: number
  /** One for each chosen talent. */
  ownPrices: readonly (number | undefined)[]
  /** How many talents the order needs. */
  needed: number
}

/** What an order will come to, and how; nothing while no price is known. */
export function estimateTotal({ unit, unitPrice, ownPrices, needed, ...basis }: EstimateBasis) {
  const quantity = clampQuantity(basis.quantity)
  if (ownPrices.some((price) => price !== undefined)) {
    const talentPrice = ownPrices.reduce<number>((sum, price = unitPrice) => sum + price, 0)
    return { total: talentPrice * quantity, sum: `达人价 ${talentPrice} × ${quantity}${unit}` }
  }
  if (unitPrice <= 0) return
  const people = ownPrices.length || needed
  const sum = `${unitPrice} × ${quantity}${unit} × ${people}人`
  return { total: unitPrice * quantity * people, sum }
}
