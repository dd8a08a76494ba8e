import { expect, test } from 'vitest'
import { orderPricing } from '@/client/ordering/domain/renewals'
import { renewalAmounts, renewalUnitPriceText } from './renewPricing'

const pricing = orderPricing({
  detail: { price: 25, add_price: 5, talents: [{ price: 30 }, {}] },
})

test.each([
  [{}, { base: 130, due: 130 }],
  [{ card: { discount: 85 } }, { base: 130, due: 111 }],
  [{ card: {} }, { base: 130, due: 130 }],
  [{ locked: { quantityText: '1.5小时', amount: 90 } }, { base: 90, due: 90 }],
  [{ pricing: null }, { base: 0, due: 0 }],
])('a renewal by 2 with %o costs %o', (fields, amounts) =>
  expect(renewalAmounts({ pricing, quantity: 2, ...fields })).toEqual(amounts),
)

test.each([
  [pricing, '65钻石/局 · 含附加 5钻石/人 · 2 人合计'],
  [orderPricing({ price: 20, companion_type: 2 }), '40钻石/局 · 2 人合计'],
  [orderPricing({ price: 1200, price_type: 2 }), '1,200钻石/小时'],
  [null, '-'],
])('%o reads %s', (info, text) => expect(renewalUnitPriceText(info)).toBe(text))
