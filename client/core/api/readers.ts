import { idText } from '@/shared/utils/imUserId'
import { isRecord } from '@/shared/utils/isRecord'

/**
 * An answer is `unknown` until the reader beside its call names the fields that the client uses. What
 * isn't named there isn't in the record's type either:
 *
 *     type Notice = ReturnType<typeof toNotice>
 *     const toNotice = (record: RawRecord) => ({
 *       ...numbersOf(record, 'id'),
 *       ...presentTextsOf(record, 'title', 'cover'),
 *     })
 *     const getNotices = () => request.get('/club/notices').then(toList(toNotice))
 *
 * `toRows` and `toList` (`lists.ts`) read lists, `toRecord` a record, and `toNeededRecord` one without
 * which the call has failed. Rows that are left out unless all their fields fit have a schema in place of
 * a reader (`checkedRows.ts`).
 *
 * Some servers keep no types: 12 comes as "12", "12" as 12, yes as 1, nothing as null or an empty text.
 * So `numbersOf` and `textsOf` read the fields that they name, and give 0 and the empty text for what is
 * missing; `present…Of` leaves that out. `trimmedText` and `readText` do the same for a single text. A
 * single number is read with a default, which is 0 unless it is given, or without one:
 *
 * |                  | 12, "12" | true | null, "" | others  |
 * |------------------|----------|------|----------|---------|
 * | `readNumber`     | 12       | 1    | -        | -       |
 * | `numberOf`       | 12       | 1    | default  | default |
 * | `toFiniteNumber` | 12       | 1    | 0        | default |
 */

/** A server record whose fields nobody has looked at yet. */
export type RawRecord = Record<string, unknown>

export const readObject = (value: unknown): RawRecord | undefined =>
  isRecord(value) ? value : undefined

/** Also digits that came as a number: an order's, or the name of somebody who is called 666. */
export const trimmedText = idText

export const readText = (value: unknown): string | undefined => trimmedText(value) || undefined

/** Where a number is no text but a mistake: among the addresses of pictures, for example. */
export const readPlainText = (value: unknown): string | undefined =>
  typeof value === 'string' ? readText(value) : undefined

/** The first of the values that says something. */
export const readFirstText = (...values: unknown[]): string | undefined =>
  values.map(readText).find(Boolean)

export function readNumber(value: unknown): number | undefined {
  // Texts are decimal; the language itself would read "0x10" too.
  const isDecimal = typeof value === 'string' && value.trim() && !/^\s*0[box]/i.test(value)
  const number = isDecimal || typeof value === 'boolean' ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}

/** Yes or no, which may come as 1 and 0. */
export function readFlag(value: unknown): boolean | undefined {
  const number = readNumber(value)
  return number === undefined ? undefined : number !== 0
}

export const numberOf = (value: unknown, missing = 0): number => readNumber(value) ?? missing

export const toFiniteNumber = (value: unknown, fallback = 0): number =>
  value === null || (typeof value === 'string' && !value.trim()) ? 0 : numberOf(value, fallback)

export function readPositive(value: unknown): number | undefined {
  const number = numberOf(value)
  return number > 0 ? number : undefined
}

/** Ids and counts; a fraction is cut off. */
export function readPositiveInteger(value: unknown): number | undefined {
  const number = Math.trunc(numberOf(value))
  return number > 0 ? number : undefined
}

/** Reads the named fields alike; an answer that is no record has none of them. */
export const fieldsOf =
  <Value>(read: (value: unknown) => Value) =>
  <Name extends string>(answer: unknown, ...names: Name[]) => {
    const record = readObject(answer)
    return Object.fromEntries(names.map((name) => [name, read(record?.[name])])) as Record<
      Name,
      Value
    >
  }

export const numbersOf = fieldsOf((value) => numberOf(value))
export const textsOf = fieldsOf(trimmedText)

/** Reads the named fields alike, and leaves out those for which the reader answers nothing. */
export const presentFieldsOf =
  <Value>(read: (value: unknown) => Value | undefined) =>
  <Name extends string>(answer: unknown, ...names: Name[]) =>
    Object.fromEntries(
      Object.entries(fieldsOf(read)(answer, ...names)).filter(([, value]) => value !== undefined),
    ) as Partial<Record<Name, Value>>

export const presentNumbersOf = presentFieldsOf(readNumber)
export const presentFlagsOf = presentFieldsOf(readFlag)
export const presentTextsOf = presentFieldsOf(readText)

/** Reads the record of an answer; an answer without one gives none. */
export const toRecord =
  <Value>(read: (record: RawRecord) => Value) =>
  (answer: unknown): Value | undefined => {
    const record = readObject(answer)
    return record && read(record)
  }

/** The records of a list; those that the reader refuses are left out. */
export const rowsOf = <Row>(value: unknown, read: (row: RawRecord) => Row | undefined): Row[] =>
  Array.isArray(value)
    ? value
        .filter(isRecord)
        .map(read)
        .filter((row) => row !== undefined)
    : []
