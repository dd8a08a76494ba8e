import { isRecord } from '../../../shared/utils/isRecord'

/** Readers for fields of server records, each of which may be missing or of another JSON type. */

export const readText = (value: unknown): string | undefined =>
  (typeof value === 'string' && value.trim()) || undefined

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
