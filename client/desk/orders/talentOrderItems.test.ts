import { expect, test } from 'vitest'
import { mapTalentOrderListItem, orderChatTarget } from './talentOrderItems'

const item = (row: object, role: 'buyer' | 'talent' = 'buyer') =>
  mapTalentOrderListItem({ order_no: 'LM1', ...row }, role)

test('a row without a number is no order', () => {
  expect(item({ order_no: ' ' })).toBeUndefined()
  expect(item({ order_no: 2024 })?.orderNo).toBe('2024')
})

test.each([
  [{ quantity: 2, price_type: 2, companion_count: 3 }, '2小时 · 3陪'],
  [{ detail: { quantity: 1.5, price_type: 1 } }, '1.5局'],
  [{}, '1局'],
])('%o is "%s"', (row, quantity) => expect(item(row)?.quantity).toBe(quantity))

test.each([
  ['buyer', { pay_price: 80, settle_price: 40, total_price: 100 }, 80],
  ['talent', { pay_price: 80, settle_price: 40, total_price: 100 }, 40],
  ['talent', { pay_price: 80, settle_price: 0 }, 80],
  ['buyer', { pay_price: 0, order_price: 100 }, 100],
  ['buyer', { detail: { price: 28 } }, 28],
  ['buyer', { total_price: 0, order_price: 28 }, 0],
  ['talent', { pay_price: 0, order_price: 0, price: 28 }, 0],
] as const)('for the %s %o costs %d', (role, row, price) =>
  expect(item(row, role)?.totalPrice).toBe(price),
)

test('only the buyer is asked to confirm, and sees the talent where none is listed', () => {
  const row = { status: 6, talent_uid: 7, talent_nickname: '辰', buyer_nickname: '鹿' }
  expect(item(row)).toMatchObject({
    needsCustomerConfirm: true,
    statusText: '-',
    orderTalents: [{ uid: 7, name: '辰' }],
  })
  expect(item({ ...row, status_name: '待确认' }, 'talent')).toMatchObject({
    needsCustomerConfirm: false,
    statusText: '待确认',
    peer: { name: '鹿' },
    orderTalents: [],
  })
})

test.each([
  ['talent', { buyer_uid: 12, talent_uid: 7 }, { im_user_id: 't_12', uid: 12, name: '用户' }],
  ['buyer', { buyer_uid: 12, talent_uid: '7' }, { im_user_id: 't_7', uid: 7, name: '达人' }],
  ['buyer', { im_uid: 9 }, { im_user_id: 't_9', uid: 9 }],
  [
    'buyer',
    { chat: { im_user_id: 't_5', name: '遥' }, im_user_id: 't_6', chat_uid: 5 },
    { im_user_id: 't_5', uid: 5, name: '遥' },
  ],
  ['buyer', { buyer_uid: 12 }, null],
] as const)('the %s of %o writes to %o', (role, row, target) => {
  const chat = orderChatTarget(row, role)
  if (target) expect(chat).toMatchObject({ kind: 'user', ...target })
  else expect(chat).toBeNull()
})
