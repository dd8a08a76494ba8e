import { isRecord } from '@/shared/utils/isRecord'

/** Which part of a list is asked for; pages count from 1. */
export interface Paging {
  page?: number
  size?: number
}

export interface ListResult<Item> {
  total: number
  list: Item[]
}

/** A bare list, or a record that holds one under `list`; a missing or zero `total` is counted. */
export function normalizeListResult<Item = unknown>(answer: unknown): ListResult<Item> {
  if (Array.isArray(answer)) return { total: answer.length, list: answer }
  if (!isRecord(answer)) return { total: 0, list: [] }
  const list = Array.isArray(answer.list) ? answer.list : []
  return { total: Number(answer.total) || list.length, list }
}

/** Reads the records of a list answer; those that the reader refuses are left out. */
export const toList =
  <Item>(read: (record: unknown) => Item | null | undefined) =>
  (answer: unknown): ListResult<Item> => {
    const { total, list } = normalizeListResult(answer)
    return { total, list: list.map(read).filter((item) => item != null) }
  }

/** Rows as the server sent them, without those that have no id to open them by. */
export const rowsWithId = <Row extends { id: number }>(answer: unknown): Row[] =>
  normalizeListResult<Row | null>(answer).list.filter((row) => row !== null && row.id > 0) as Row[]
