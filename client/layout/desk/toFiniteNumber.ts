/** Reads a field of a server record: lists and objects are no numbers, null and "" are 0. */
export function toFiniteNumber(value: unknown, fallback = 0): number {
  const number = value === null || typeof value !== 'object' ? asNumber(value) : Number.NaN
  return Number.isFinite(number) ? number : fallback
}

// Texts are decimal; the language itself would read "0x10" too.
const asNumber = (value: unknown) =>
  typeof value === 'string' && /^\s*0[box]/i.test(value) ? Number.NaN : Number(value)

export const trimmedText = (value: unknown): string =>
  typeof value === 'string' ? value.trim() : ''
