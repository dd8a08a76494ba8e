import { expect, test } from 'vitest'
import { orderPricing, orderQuantityText, parsePendingRenewal, renewAmount } from './renewals'

test.each([
  [
    {
      quantity: 1.3,
      detail: [{ price: 50, price_type: 2, add_price: 10 }],
      talents: [{ price: 50 }, { price: '60' }],
    },
    { unitLabel: '小时', currentQuantity: 1.5, unitSum: 130, companionCount: 2 },
  ],
  [
    { detail: { price: 25, add_price: 5, talents: [{ price: 30 }, {}] } },
    { unitLabel: '局', currentQuantity: 0, unitSum: 65 },
  ],
  [
    { price: 40, add_price: 5, companion_count: 3 },
    { unitSum: 135, price: 40, addPrice: 5 },
  ],
  [
    { price: -1, price_type: 'x', quantity: -2 },
    { priceType: 1, currentQuantity: 0, unitSum: 0 },
  ],
])('%o is renewed by %o', (order, pricing) => expect(orderPricing(order)).toMatchObject(pricing))

test('an order without a quantity has no text for it', () => {
  expect(orderQuantityText({ quantity: '1.5', price_type: 2 })).toBe('1.5 小时')
  expect([{}, null].map(orderQuantityText)).toEqual([undefined, undefined])
  expect(orderPricing(undefined)).toBeNull()
})

test('nothing costs less than nothing', () => {
  expect(renewAmount(130, 1.5)).toBe(195)
  expect([renewAmount(-130, 2), renewAmount(130, '')]).toEqual([0, 0])
})

const renewal = { renewal_id: 7, quantity: 1.5, amount: 90 }
test.each([
  [{ price_type: 2 }, {}, '1.5小时'],
  [{ detail: { price_type: '2' } }, {}, '1.5小时'],
  [{ detail: [{ price_type: 2 }] }, {}, '1.5局'],
  [{}, { unit: '小时' }, '1.5小时'],
  [{ price_type: 1 }, { unit: '小时' }, '1.5局'],
])('of the order %o the renewal %o is for %s', (order, fields, quantityText) =>
  expect(parsePendingRenewal({ ...order, pending_renewal: { ...renewal, ...fields } })).toEqual({
    renewalId: 7,
    quantityText,
    amount: 90,
  }),
)

test.each([
  null,
  {},
  { pending_renewal: [] },
  { pending_renewal: { ...renewal, amount: 0 } },
  { pending_renewal: { ...renewal, renewal_id: null } },
])('%o has nothing to pay', (order) => expect(parsePendingRenewal(order)).toBeNull())
