import { expect, test } from 'vitest'
import {
  coinsOfWholeYuan,
  formatYuan,
  isWholeNumber,
  parseRate,
  shortYuan,
  ungrouped,
  wholeCount,
} from './amounts'

test.each([
  ['12.9', 12],
  ['-3', 0],
  ['0x10', 0],
  ['1e2', 100],
  ['', 0],
  [null, 0],
])('wholeCount(%o) is %o', (value, count) => expect(wholeCount(value)).toBe(count))

test.each([
  ['1,234,567.5', '1234567.5'],
  ['38，640', '38640'],
  ['12,5', '12,5'],
])('a pasted %s is %s', (pasted, amount) => expect(ungrouped(pasted)).toBe(amount))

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
  [9.999, '9.99', '9.99'],
  [1234567.89, '1234567.89', '1234567.89'],
  ['x', '0.00', '0'],
])('%o yuan are written %s and %s', (value, full, short) =>
  expect([formatYuan(value), shortYuan(value)]).toEqual([full, short]),
)

test.each([
  [105, 10, 100],
  [100, 8.5, 85],
  [7, 0.07, 7],
  [998, 9.99, 0],
])('of %i coins, at %d for a yuan, %i make whole yuan', (coins, rate, whole) =>
  expect(coinsOfWholeYuan(coins, rate)).toBe(whole),
)

test('a quotient that misses a whole number by a hair is one', () =>
  expect([4.35 * 100, 9.5, Infinity].map(isWholeNumber)).toEqual([true, false, false]))
