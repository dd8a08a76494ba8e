import { expect, test } from 'vitest'
import { couponFacts, couponStatusBadge } from './coupon'

test.each([
  [1, '未使用'],
  [3, '已过期'],
  [0, '已作废'],
  [9, '已作废'],
])('a coupon in state %o is marked %s', (status, label) =>
  expect(couponStatusBadge(status).label).toBe(label),
)

const coupon = {
  ...{ id: 1, name: '体验券', status: 1, face_value_zs: 0, clubs: [{ name: '' }] },
  ...{ expire_at: '', cover: '', remark: '', used_at: '', used_order_no: '' },
}
test('what a coupon doesn’t say is told in words, and its use once it was used', () => {
  expect(couponFacts(coupon)).toEqual({
    面额: '不限额',
    适用俱乐部: '全平台俱乐部可用',
    使用说明: '暂无使用说明',
  })
  const used = {
    ...coupon,
    status: 2,
    face_value_zs: 1200,
    clubs: [{ name: '云屿' }, { name: '糖罐' }],
  }
  expect(couponFacts({ ...used, used_order_no: 'A1' })).toEqual({
    面额: '1,200 颗钻石',
    适用俱乐部: '云屿、糖罐',
    使用说明: '暂无使用说明',
    核销时间: '-',
    核销订单号: 'A1',
  })
})
