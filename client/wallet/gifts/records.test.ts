import { expect, test } from 'vitest'
import { fitting } from '@/client/core/api/checkedRows'
import { giftCatalogItem, giftPriceOf } from './records'

test.each([
  [{ price: '66', diamond: 1 }, 66],
  [{ price: null, diamond: 5 }, 5],
  [{ diamonds: '20' }, 20],
  [{ diamonds: '?' }, 0],
  [{}, 0],
])('a gift with %o costs %o', (fields, price) => {
  const gift = fitting(giftCatalogItem)({ gift_catalog_id: '1', name: '玫瑰', ...fields })
  expect(gift && giftPriceOf(gift)).toBe(price)
})
