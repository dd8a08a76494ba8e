import { numberOf, readNumber, toFiniteNumber } from '@/client/core/api/readers'

export const positiveOr = (value: number | null | undefined, fallback: number): number =>
  value && value > 0 ? value : fallback

export function parseNonNegativeInt(value: unknown): number | null {
  const number = readNumber(value) ?? -1
  return Number.isInteger(number) && number >= 0 ? number : null
}

/** Unlike a missing value, an empty text is 0. */
export function parseNonNegativeNumber(value: unknown): number | null {
  const number = toFiniteNumber(value ?? undefined, -1)
  return number >= 0 ? number : null
}

/** What an amount's field keeps of an input. */
export function toNonNegativeIntOrEmpty(value: unknown): number | '' {
  const number = readNumber(value)
  return number === undefined ? '' : Math.max(0, Math.trunc(number))
}

const maxQuantity = 999

/** Orders and requests are placed in whole rounds or hours. */
export const clampQuantity = (value: unknown, max = maxQuantity): number =>
  Math.min(max, Math.max(1, Math.round(numberOf(value))))

export const roundToHalf = (value: number): number => Math.round(value * 2) / 2

/** Renewals go by halves. */
export const clampHalfQuantity = (value: unknown, max = maxQuantity): number =>
  Math.min(max, Math.max(0.5, roundToHalf(numberOf(value))))

/** What is wrong with a renewal's quantity; empty when nothing is. */
export function validateRenewQuantity(value: unknown, max = maxQuantity): string {
  const quantity = numberOf(value)
  if (quantity <= 0) return '续单数量必须大于 0'
  if (Math.abs(quantity - roundToHalf(quantity)) > 1e-6) return '续单数量必须是 0.5 的倍数'
  return quantity > max ? `续单数量不能超过 ${max}` : ''
}

/** The number at the start of "1.5小时". */
export const parseQuantityText = (text: string): number => numberOf(Number.parseFloat(text))
