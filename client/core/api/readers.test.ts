import { expect, test } from 'vitest'
import { toFiniteNumber } from './readers'

test.each([
  [12.5, 12.5],
  [' 12 ', 12],
  ['', 0],
  ['0x10', -7],
  ['many', -7],
  [Number.POSITIVE_INFINITY, -7],
  [true, 1],
  [false, 0],
  [null, 0],
  [undefined, -7],
  [[5], -7],
  [{}, -7],
])('%o reads as the number %d', (value, expected) =>
  expect(toFiniteNumber(value, -7)).toBe(expected),
)
