import { isRecord } from '@/shared/utils/isRecord'

/** Readers for fields of server records, each of which may be missing or of another JSON type. */

export const readText = (value: unknown): string | undefined =>
  (typeof value === 'string' && value.trim()) || undefined

export const trimmedText = (value: unknown): string => readText(value) ?? ''

export function readNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}

export function readPositiveInteger(value: unknown): number | undefined {
  const number = Math.trunc(Number(value))
  return Number.isFinite(number) && number > 0 ? number : undefined
}

export const readObject = (value: unknown): Record<string, unknown> | undefined =>
  isRecord(value) ? value : undefined

/** Reads more than `readNumber`: null and "" are 0, true is 1. Lists and objects are no numbers. */
export function toFiniteNumber(value: unknown, fallback = 0): number {
  const number = value === null || typeof value !== 'object' ? asNumber(value) : Number.NaN
  return Number.isFinite(number) ? number : fallback
}

// Texts are decimal; the language itself would read "0x10" too.
const asNumber = (value: unknown) =>
  typeof value === 'string' && /^\s*0[box]/i.test(value) ? Number.NaN : Number(value)

/** A server record whose fields nobody has looked at yet. */
export type RawRecord = Record<string, unknown>

/** Flags come as numbers or as true and false. */
const readCount = (value: unknown) =>
  typeof value === 'boolean' ? Number(value) : readNumber(value)

export const numberOf = (value: unknown, missing = 0): number => readCount(value) ?? missing

/** The records of a list; those that the reader refuses are left out. */
export const rowsOf = <Row>(value: unknown, read: (row: RawRecord) => Row | undefined): Row[] =>
  Array.isArray(value)
    ? value
        .filter(isRecord)
        .map(read)
        .filter((row) => row !== undefined)
    : []

/** Fields read alike: numbers are 0 and texts empty when the server sends none. */
export const numbersOf = <Name extends string>(record: RawRecord, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, numberOf(record[name])])) as Record<Name, number>
export const textsOf = <Name extends string>(record: RawRecord, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, trimmedText(record[name])])) as Record<Name, string>

/** Only the numbers that the server sends. */
export const presentNumbersOf = <Name extends string>(record: RawRecord, ...names: Name[]) =>
  Object.fromEntries(
    names.map((name) => [name, readCount(record[name])]).filter(([, value]) => value !== undefined),
  ) as Partial<Record<Name, number>>
