import { SdkStream } from './contract'

export type SdkRecord = Readonly<Record<string, unknown>>

export const isRecord = (value: unknown): value is SdkRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** What one call of the SDK's callback says; anything but a record counts as an empty one. */
export function readCallback([name, record]: readonly unknown[]): {
  name: string
  record: SdkRecord
} {
  return { name: String(name), record: isRecord(record) ? record : {} }
}

/** The first of these fields that holds a finite number. */
export function pickNumber(record: SdkRecord, fields: string[], fallback: number): number {
  const value = fields.map((field) => record[field]).find(Number.isFinite)
  return (value as number | undefined) ?? fallback
}

/** The first of these fields that holds a text which isn't blank. */
export function pickString(record: SdkRecord, fields: string[], fallback = ''): string {
  const value = fields
    .map((field) => record[field])
    .find((text) => typeof text === 'string' && text.trim())
  return (value as string | undefined) ?? fallback
}

export const pickUserId = (record: SdkRecord): string =>
  pickString(record, ['userId', 'user_id']).trim()

/** The SDK says 1 or true. */
export const isAvailable = ({ available }: SdkRecord): boolean =>
  available === true || available === 1

/** Whether a callback about a video stream means a shared screen. */
export const isScreen = (record: SdkRecord): boolean =>
  pickNumber(record, ['streamType', 'type'], -1) === SdkStream.SCREEN

export const sizeOf = (record: SdkRecord): [width: number, height: number] => [
  pickNumber(record, ['width'], 0),
  pickNumber(record, ['height'], 0),
]
