import { expect, test } from 'vitest'
import { discountText } from './discountText'

test.each([
  [0, '无折扣'],
  [100, '无折扣'],
  [Number.NaN, '无折扣'],
  [95, '95%'],
  [70, '7折'],
])('discountText(%o) is %o', (discount, text) => expect(discountText(discount)).toBe(text))
