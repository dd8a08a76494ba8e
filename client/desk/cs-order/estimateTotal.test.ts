import { expect, test } from 'vitest'
import { estimateTotal } from './estimateTotal'

test.each([
  ['nobody chosen yet', 50, [], { total: 200, sum: '50 × 2局 × 2人' }],
  ['one of two chosen, without a price', 50, [undefined], { total: 100, sum: '50 × 2局 × 1人' }],
  ['prices of their own', 50, [30, 40], { total: 140, sum: '达人价 70 × 2局' }],
  ['a price of 0 and none', 50, [0, undefined], { total: 100, sum: '达人价 50 × 2局' }],
  ['no price at all', 0, [], undefined],
])('with %s', (_, unitPrice, ownPrices, estimate) =>
  expect(estimateTotal({ quantity: 2, unit: '局', needed: 2, unitPrice, ownPrices })).toEqual(
    estimate,
  ),
)
