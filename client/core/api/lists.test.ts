import { expect, test } from 'vitest'
import { toList, toRows } from './lists'
import { readNumber } from './readers'

const rows = [{ id: 1 }, {}, null]
const counts = ({ total, list }: { total: number; list: unknown[] }) => `${total}/${list.length}`
const id = (row: { id?: unknown }) => readNumber(row.id)

// How many rows there are, and how many come, by the rule of each reader.
test.each([
  [rows, '3/1', '1/1'],
  [{ list: rows }, '3/1', '1/1'],
  [{ list: rows, total: 0 }, '0/1', '0/1'],
  [{ list: rows, total: '7' }, '7/1', '7/1'],
  [{ total: 3 }, '3/0', '3/0'],
  [null, '0/0', '0/0'],
  ['word', '0/0', '0/0'],
])('%o holds %s rows, or %s', (answer, received, kept) => {
  expect(counts(toList(id)(answer))).toBe(received)
  expect(counts(toList(id, 'kept')(answer))).toBe(kept)
  expect(toRows(id)(answer)).toEqual(toList(id)(answer).list)
})
