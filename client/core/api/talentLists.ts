import { isRecord } from '@/shared/utils/isRecord'
import { type ListResult, normalizeListResult } from './listResult'
import { readNumber } from './readers'

/**
 * The talent calls count their lists in three ways. In all of them a `total` of 0 holds, where
 * `normalizeListResult` counts the rows instead.
 */

type Read<Item> = (record: unknown) => Item | undefined

const totalOf = (answer: unknown) => (isRecord(answer) ? readNumber(answer.total) : undefined)

function readRows<Item>(answer: unknown, read: Read<Item>) {
  const received = normalizeListResult(answer).list
  return { received, kept: received.map(read).filter((item) => item !== undefined) }
}

/** A missing total counts the rows that came, those left out included. */
export const countReceived =
  <Item>(read: Read<Item>) =>
  (answer: unknown): ListResult<Item> => {
    const { received, kept } = readRows(answer, read)
    return { total: totalOf(answer) ?? received.length, list: kept }
  }

/** A missing total counts only the rows that could be read. */
export const countKept =
  <Item>(read: Read<Item>) =>
  (answer: unknown): ListResult<Item> => {
    const { kept } = readRows(answer, read)
    return { total: totalOf(answer) ?? kept.length, list: kept }
  }

/** As `countReceived`, but a bare array is no answer. */
export const countListRecord =
  <Item>(read: Read<Item>) =>
  (answer: unknown): ListResult<Item> =>
    countReceived(read)(isRecord(answer) ? answer : undefined)
