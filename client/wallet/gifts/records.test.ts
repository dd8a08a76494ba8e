import { expect, test } from 'vitest'
import { giftCatalogList, giftPriceOf } from './records'

test.each([
  [{ price: '66', diamond: 1 }, 66],
  [{ price: null, diamond: 5 }, 5],
  [{ diamonds: '20' }, 20],
  [{ diamonds: '?' }, 0],
  [{}, 0],
])('a gift with %o costs %o', (fields, price) => {
  const answer = { items: [{ gift_catalog_id: '1', name: '玫瑰', ...fields }] }
  expect(giftCatalogList.parse(answer).items.map(giftPriceOf)).toEqual([price])
})
