import { expect, test } from 'vitest'
import { formatYuan, isWholeNumber, parseRate, shortYuan, wholeCount } from './amounts'

test.each([
  ['12.9', 12],
  ['-3', 0],
  ['0x10', 0],
  ['1e2', 100],
  ['', 0],
  [null, 0],
])('wholeCount(%o) is %o', (value, count) => expect(wholeCount(value)).toBe(count))

test.each([
  ['10', 10],
  [0, undefined],
  [-1, undefined],
  ['', undefined],
  [null, undefined],
])('parseRate(%o) is %o', (value, rate) => expect(parseRate(value)).toBe(rate))

test.each([
  ['1050', '1050.00', '1050'],
  [6.5, '6.50', '6.5'],
  ['x', '0.00', '0'],
])('%o yuan are written %s and %s', (value, full, short) =>
  expect([formatYuan(value), shortYuan(value)]).toEqual([full, short]),
)

test('a quotient that misses a whole number by a hair is one', () =>
  expect([4.35 * 100, 9.5, Infinity].map(isWholeNumber)).toEqual([true, false, false]))
