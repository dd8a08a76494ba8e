import { isRecord } from '@/shared/utils/isRecord'
import { type RawRecord, readNumber, readPlainText, rowsOf } from './readers'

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
export function rowsIn(answer: unknown): unknown[] {
  const rows = isRecord(answer) ? answer.list : answer
  return Array.isArray(rows) ? rows : []
}

/** Those rows that are texts, like the addresses of pictures. */
export const plainTextsIn = (answer: unknown): string[] =>
  rowsIn(answer)
    .map(readPlainText)
    .filter((text) => text !== undefined)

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
