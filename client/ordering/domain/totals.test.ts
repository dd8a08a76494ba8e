import { expect, test } from 'vitest'
import {
  applyStoreCardDiscount,
  computeOrderTotal,
  requestTotalPrice,
  splitByWeights,
} from './totals'

test.each([
  [{ paidTotalPrice: 300, talentUnitPrices: [50], quantity: 9 }, 300],
  [{ paidTotalPrice: 0, talentUnitPrices: [50, 60, Number.NaN], quantity: 2 }, 220],
  [{ talentUnitPrices: [], fallbackUnitPrice: 40, personCount: 3, quantity: 2.9 }, 240],
  [{ fallbackUnitPrice: 40, quantity: 0 }, 40],
  [{}, 0],
])('%o is %d in total', (basis, total) => expect(computeOrderTotal(basis)).toBe(total))

test.each([
  [{ unit_price: 0, price: 30, add_price: 10, quantity: 2 }, 160],
  [{ unit_price: '50', price: 30, quantity: '1' }, 100],
  [{ paid_total_price: '300', unit_price: 50 }, 300],
  [null, 0],
])('for two persons the request %o costs %d', (request, total) =>
  expect(requestTotalPrice(request, 2)).toBe(total),
)

test.each([
  [101, 85, 86],
  [100, 100, 100],
  [100, undefined, 100],
  [375, 8.8, 33],
  [-5, 85, 0],
  [100, 0, 0],
])('%d with a card of %s %% costs %d', (amount, discount, due) =>
  expect(applyStoreCardDiscount(amount, discount)).toBe(due),
)

test.each([
  [10, [1, 1, 1], [4, 3, 3]],
  [10, [0, Number.NaN], [5, 5]],
  [7, [2, 1], [5, 2]],
  [1, [1, 1], [1, 0]],
  [2, [1, 3, 10], [0, 1, 1]],
  [2, [0.1, 0.3, 1], [0, 1, 1]],
  [0, [1, 2], [0, 0]],
  [5, [], []],
])('%d split by %o is %o', (total, weights, shares) =>
  expect(splitByWeights(total, weights)).toEqual(shares),
)

test('shares always add up to the total', () => {
  for (let total = 1; total <= 2000; total += 7) {
    const weights = [total % 13, total % 29, total % 7, 33.3]
    const shares = splitByWeights(total, weights)
    expect(shares.reduce((sum, share) => sum + share)).toBe(total)
  }
})
