import { expect, test } from 'vitest'
import { genderLabel, genderRequirementLabel, priceUnitLabel } from './labels'
import {
  canCancelOrder,
  isPendingConfirmOrder,
  isPendingPaymentOrder,
  type OrderListKind,
  orderStatusFilters,
  orderStatusLabel,
  orderStatusText,
  resolveOrderStatusFilter,
} from './orderStatus'

test.each([
  [6, '待确认'],
  [7, null],
  ['2', null],
  [undefined, null],
])('an order of status %o is %s', (status, label) => expect(orderStatusLabel(status)).toBe(label))

test.each<[OrderListKind, object, object, string]>([
  ['my-order', { status: 2, status_name: '服务中' }, {}, '进行中'],
  ['my-order', { status: 7, status_name: ' 已转单 ' }, { status_name: '待接单' }, '已转单'],
  ['my-complete', { status_name: ' ' }, { status: 3 }, '已拒单'],
  ['exam-order', {}, { status: 6 }, '未通过'],
  ['exam-order', {}, { status: 6, status_name: '补考' }, '补考'],
  ['my-order', {}, { status: 6 }, '—'],
  ['shop-order', {}, { status: 1 }, '—'],
])('a row of %s with %o and the detail %o reads %s', (listKind, order, detail, text) =>
  expect(orderStatusText({ ...order }, { ...detail }, listKind)).toBe(text),
)

test.each<[string, OrderListKind, number | undefined]>([
  ['6', 'my-order', 6],
  ['3', 'shop-order', 3],
  ['6', 'shop-order', undefined],
  ['all', 'exam-order', undefined],
])('the filter %s of %s asks for %o', (value, listKind, status) =>
  expect(resolveOrderStatusFilter(value, listKind)).toBe(status),
)

test('completed orders of the shop are called otherwise', () => {
  const labels = (kind: OrderListKind) => orderStatusFilters(kind).map(({ label }) => label)
  expect(labels('shop-order')).toEqual(['全部', '交易成功'])
  expect(labels('examiner-order')).toEqual(['全部', '待确认', '进行中', '已完成'])
})

test.each([
  [{ status: 6 }, false, true],
  [{ status: 1, status_name: ' 待确认 ' }, false, true],
  [{ status: 5, status_name: '待确认' }, false, false],
  [{ status: 0 }, true, false],
  [undefined, false, false],
])('%o waits for payment: %s, for confirmation: %s', (order, payment, confirmation) =>
  expect([isPendingPaymentOrder(order), isPendingConfirmOrder(order)]).toEqual([
    payment,
    confirmation,
  ]),
)

test.each<[OrderListKind, object, boolean]>([
  ['my-order', { detailStatus: 0 }, true],
  ['my-order', { detailStatus: 1, needsCustomerConfirm: true }, true],
  ['my-order', { detailStatus: 0, refunded: true }, false],
  ['exam-order', { detailStatus: 0 }, true],
  ['exam-order', { detailStatus: 1, needsCustomerConfirm: true }, false],
  ['my-complete', { detailStatus: 0 }, false],
])('a row of %s with %o can be cancelled: %s', (listKind, fields, can) =>
  expect(canCancelOrder({ listKind, detailStatus: null, ...fields })).toBe(can),
)

test('genders and price types have names', () => {
  expect([1, 2, '1', 0].map(genderLabel)).toEqual(['男陪', '女陪', '不限', '不限'])
  expect(genderRequirementLabel(undefined)).toBe('不限性别')
  expect(['2', 2, 1, undefined].map(priceUnitLabel)).toEqual(['小时', '小时', '局', '局'])
})
