import { expect, test } from 'vitest'
import {
  numberOf,
  presentNumbersOf,
  presentTextsOf,
  readNumber,
  readPositiveInteger,
  rowsOf,
  toFiniteNumber,
} from './readers'

test.each([
  [12.5, 12.5, 12.5, 12.5, 12],
  [' 12 ', 12, 12, 12, 12],
  [-3, -3, -3, -3, undefined],
  [true, 1, 1, 1, 1],
  [false, 0, 0, 0, undefined],
  [null, undefined, -7, 0, undefined],
  [' ', undefined, -7, 0, undefined],
  [undefined, undefined, -7, -7, undefined],
  ['0x10', undefined, -7, -7, undefined],
  ['many', undefined, -7, -7, undefined],
  [Number.POSITIVE_INFINITY, undefined, -7, -7, undefined],
  [[5], undefined, -7, -7, undefined],
])('%o reads as %o, or else as %o or %o, and as the id %o', (value, number, known, finite, id) => {
  expect(readNumber(value)).toBe(number)
  expect(numberOf(value, -7)).toBe(known)
  expect(toFiniteNumber(value, -7)).toBe(finite)
  expect(readPositiveInteger(value)).toBe(id)
})

test('what the server leaves out stays out', () => {
  const record = { price: '8.5', status: 0, age: 'old', name: ' 鹿 ', club: ' ', mobile: 138 }
  expect(presentNumbersOf(record, 'price', 'status', 'age')).toEqual({ price: 8.5, status: 0 })
  expect(presentTextsOf(record, 'name', 'club', 'mobile')).toEqual({ name: '鹿', mobile: '138' })
})

test('a list keeps the records that can be read', () => {
  const id = (row: { id?: unknown }) => readNumber(row.id)
  expect(rowsOf([{ id: 1 }, null, 'x', {}, [2], { id: '3' }], id)).toEqual([1, 3])
  expect(rowsOf({ id: 1 }, id)).toEqual([])
})
