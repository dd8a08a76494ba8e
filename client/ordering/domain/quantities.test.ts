import { expect, test } from 'vitest'
import {
  clampHalfQuantity,
  clampQuantity,
  parseNonNegativeInt,
  parseNonNegativeNumber,
  parseQuantityText,
  toNonNegativeIntOrEmpty,
  validateRenewQuantity,
} from './quantities'

test.each([
  [0.4, 1, 0.5],
  [0.2, 1, 0.5],
  [1.24, 1, 1],
  [1.25, 1, 1.5],
  [2.5, 3, 2.5],
  ['7', 7, 7],
  ['', 1, 0.5],
  ['很多', 1, 0.5],
  [5000, 999, 999],
])('%o is ordered as %d and renewed as %d', (value, whole, half) =>
  expect([clampQuantity(value), clampHalfQuantity(value)]).toEqual([whole, half]),
)

test.each([
  [1.5, ''],
  [999, ''],
  [0, '续单数量必须大于 0'],
  ['很多', '续单数量必须大于 0'],
  [1.3, '续单数量必须是 0.5 的倍数'],
  [1000, '续单数量不能超过 999'],
])('a renewal by %o: "%s"', (quantity, message) =>
  expect(validateRenewQuantity(quantity)).toBe(message),
)

test.each([
  [' 12 ', 12, 12, 12],
  ['12.7', null, 12.7, 12],
  [-3, null, null, 0],
  ['', null, 0, ''],
  [undefined, null, null, ''],
  [null, null, null, ''],
  ['x', null, null, ''],
])(
  '%o reads as the whole number %o, as the number %o, and stays in a field as %o',
  (value, ...as) =>
    expect([
      parseNonNegativeInt(value),
      parseNonNegativeNumber(value),
      toNonNegativeIntOrEmpty(value),
    ]).toEqual(as),
)

test('a quantity text begins with its number', () =>
  expect(['1.5小时', '-', ''].map(parseQuantityText)).toEqual([1.5, 0, 0]))
