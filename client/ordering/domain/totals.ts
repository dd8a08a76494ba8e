import { numberOf, type RawRecord, readNumber } from '@/client/core/api/readers'

/** Amounts are diamonds; the server's are of record, these are what the client shows and sends. */

const counted = (value: number | undefined): number =>
  value && value > 0 && Number.isFinite(value) ? value : 0

const atLeastOne = (count: number | undefined) => Math.max(1, Math.trunc(counted(count)))

const sumOf = (amounts: readonly number[]) => amounts.reduce((sum, amount) => sum + amount, 0)

interface OrderTotalBasis {
  /** Fixed when the order was paid before; it holds whatever else is given. */
  paidTotalPrice?: number
  /** One price for each person who serves; when there are none, the fallback counts for each. */
  talentUnitPrices?: readonly number[]
  fallbackUnitPrice?: number
  personCount?: number
  quantity?: number
}

export function computeOrderTotal(basis: OrderTotalBasis): number {
  const { talentUnitPrices = [], fallbackUnitPrice, personCount, quantity } = basis
  const unit =
    talentUnitPrices.length > 0
      ? sumOf(talentUnitPrices.map(counted))
      : counted(fallbackUnitPrice) * atLeastOne(personCount)
  return counted(basis.paidTotalPrice) || unit * atLeastOne(quantity)
}

export const requestTotalPrice = (
  request: RawRecord | null | undefined,
  personCount: number,
): number => {
  const amount = (name: string) => numberOf(request?.[name])
  return computeOrderTotal({
    paidTotalPrice: amount('paid_total_price'),
    fallbackUnitPrice: (amount('unit_price') || amount('price')) + amount('add_price'),
    personCount,
    quantity: amount('quantity'),
  })
}

/** Until an order is paid and settled, these may be 0. */
const laterAmounts = new Set(['pay_price', 'settle_price'])

/** The first that is set; a free order costs 0. */
export const firstAmountOf = (order: RawRecord, ...names: string[]): number | undefined =>
  names
    .filter((name) => !laterAmounts.has(name) || numberOf(order[name]) > 0)
    .map((name) => readNumber(order[name]))
    .find((amount) => amount !== undefined)

/** `discount` is the percentage that is paid; a card without one changes nothing. */
export function applyStoreCardDiscount(amount: number, discount?: number | null): number {
  const due = (Math.max(0, amount) * Math.max(0, discount ?? 100)) / 100
  // 375 at 8.8 % is 33, although the product comes out a trace above.
  return Math.max(0, Math.ceil(due - 1e-9))
}

/** Whole shares that add up to the total; what is left over goes to the largest fractions. */
export function splitByWeights(total: number, weights: readonly number[]): number[] {
  const whole = Math.trunc(counted(total))
  const sum = sumOf(weights.map(counted))
  const shares = weights.map((weight) => {
    const exact = sum ? (whole * counted(weight)) / sum : whole / weights.length
    const amount = Math.floor(exact)
    return { amount, fraction: exact - amount }
  })
  const left = whole - sumOf(shares.map(({ amount }) => amount))
  // Equal fractions may differ by a trace; the first in line then takes precedence.
  const byFraction = shares.toSorted((one, other) => {
    const ahead = other.fraction - one.fraction
    return Math.abs(ahead) < 1e-9 ? 0 : ahead
  })
  for (const share of byFraction.slice(0, left)) share.amount += 1
  return shares.map(({ amount }) => amount)
}
