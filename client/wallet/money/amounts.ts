import { readNumber } from '@/client/core/api/readers'

/** How many charm coins stand for one diamond or one yuan, as the site configuration has it. */
export function parseRate(value: unknown): number | undefined {
  const rate = readNumber(value)
  return rate && rate > 0 ? rate : undefined
}

/** Coins are only spent whole; what is no amount is none. */
export const wholeCount = (value: unknown): number =>
  Math.max(0, Math.floor(readNumber(value) ?? 0))

/** Quotients such as 4.35 / 0.01 miss a whole number by a hair. */
export const isWholeNumber = (value: number): boolean => Math.abs(value - Math.round(value)) < 1e-9
export const wholePart = (value: number): number => Math.floor(Number(value.toFixed(6)))

/** As many of the coins as make whole yuan; a yuan may cost a fraction of a coin. */
export function coinsOfWholeYuan(coins: number, rate: number): number {
  let yuan = wholePart(coins / rate)
  while (!isWholeNumber(yuan * rate)) yuan -= 1
  return Math.round(yuan * rate)
}

/** Cut, not rounded: what is shown is never more than what is paid. */
export const formatYuan = (value: unknown): string =>
  (wholePart((readNumber(value) ?? 0) * 100) / 100).toFixed(2)

/** Without the zeros that a price tag leaves out. */
export const shortYuan = (value: unknown): string => String(Number(formatYuan(value)))

/** Amounts have no sign and no exponent. What is pasted isn't typed, and is read as it comes. */
export function typeDigitsOnly(event: Event): void {
  const { inputType, data } = event as InputEvent
  if (inputType === 'insertText' && /[^\d.]/.test(data ?? '')) event.preventDefault()
}

/** An amount that is pasted may look as amounts do everywhere: "38,640". But "12,5" is none. */
export const ungrouped = (amount: string): string => amount.replace(/[,，](?=\d{3}(?!\d))/g, '')
