import { expect, test } from 'vitest'
import type { UserCoupon } from './couponApi'
import { amountAfterCoupon, couponOptionText, usableCoupons } from './couponRules'

const coupon = (fields: Partial<UserCoupon>): UserCoupon => ({
  ...{ id: 1, status: 1, face_value_zs: 30, name: '代金券', expire_at: '' },
  ...{ cover: '', remark: '', used_at: '', used_order_no: '', clubs: [] },
  ...fields,
})

test('usable coupons are offered, the soonest to expire first', () => {
  const coupons = [
    coupon({ id: 1 }),
    coupon({ id: 2, expire_at: '2024-06-03 00:00:00' }),
    coupon({ id: 3, expire_at: '2024-6-1' }),
    coupon({ id: 4, status: 2 }),
    coupon({ id: 0 }),
  ]
  expect(usableCoupons(coupons).map(({ id }) => id)).toEqual([3, 2, 1])
})

test.each([
  [100, 30, 70],
  [20, 30, 0],
  [100, 0, 100],
  [-5, undefined, 0],
])('%d with a coupon of %o costs %d', (amount, face_value_zs, due) => {
  const chosen = face_value_zs === undefined ? undefined : coupon({ face_value_zs })
  expect(amountAfterCoupon(amount, chosen)).toBe(due)
})

test.each([
  [{ expire_at: '2024-06-03 23:59:59' }, '代金券 · 减30钻石 · 6月3日到期'],
  [{ face_value_zs: 0, expire_at: '长期' }, '代金券 · 不限额'],
])('a coupon with %o reads %s', (fields, text) =>
  expect(couponOptionText(coupon(fields))).toBe(text),
)
