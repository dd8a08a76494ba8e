import { expect, test } from 'vitest'
import { buildPayParams, formatNumber } from './currency'

test.each([
  [7, { pay_type: 4, user_card_id: 7 }],
  [0, { pay_type: 3 }],
  [-1, { pay_type: 3 }],
  [undefined, { pay_type: 3 }],
])('with the store card %o one pays %o', (card, payment) =>
  expect(buildPayParams(card)).toEqual(payment),
)

test.each([
  [1234567.89125, '1,234,567.891'],
  ['2500', '2,500'],
  ['many', '0'],
  [undefined, '0'],
])('%o is written %s', (value, text) => expect(formatNumber(value)).toBe(text))
