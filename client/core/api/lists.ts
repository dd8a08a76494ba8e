import { isRecord } from '@/shared/utils/isRecord'
import { type RawRecord, readNumber, rowsOf } from './readers'

/** Which part of a list is asked for; pages count from 1. */
export interface Paging {
  page?: number
  size?: number
}

export interface ListResult<Item> {
  total: number
  list: Item[]
}

type Read<Item> = (row: RawRecord) => Item | undefined

/** The rows as the server sent them: in a bare list, or in a record under `list`. */
export function rowsIn<Row = unknown>(answer: unknown): Row[] {
  const rows = isRecord(answer) ? answer.list : answer
  return Array.isArray(rows) ? rows : []
}

/** The rows as sent, with the server's `total`; a missing or zero one is counted. */
export function normalizeListResult<Row = unknown>(answer: unknown): ListResult<Row> {
  const list = rowsIn<Row>(answer)
  return { total: (isRecord(answer) && Number(answer.total)) || list.length, list }
}

/** The rows that the reader can read. */
export const toRows =
  <Item>(read: Read<Item>) =>
  (answer: unknown): Item[] =>
    rowsOf(rowsIn(answer), read)

/**
 * The rows that the reader can read, with the server's `total`, which holds even when it is 0. A
 * missing one is counted: all rows that came, or only those kept.
 */
export const toList =
  <Item>(read: Read<Item>, counted: 'received' | 'kept' = 'received') =>
  (answer: unknown): ListResult<Item> => {
    const received = rowsIn(answer)
    const kept = rowsOf(received, read)
    const total = isRecord(answer) ? readNumber(answer.total) : undefined
    return { total: total ?? { received, kept }[counted].length, list: kept }
  }

/** The rows as sent, without those that have no id to open them by. */
export const rowsWithId = <Row extends { id: number }>(answer: unknown): Row[] =>
  rowsIn<Row | null>(answer).filter((row) => row !== null && row.id > 0) as Row[]
