import { expect, test } from 'vitest'
import type { OrderListKind } from '@/client/ordering/domain/orderStatus'
import { mapOrderRow } from './rows'
import type { OrderRecord } from './schema'
import { awaitsOrderRoom, canReviewOrder, hasOrderReview } from './userOrderItem'

const talents = [{ talent_uid: 7, nickname: '辰' }, { talent_uid: 8 }]

test.each<[OrderListKind, OrderRecord, object]>([
  ['my-order', {}, { orderNo: '', orderName: '—', quantity: 1, price: '0', detailStatus: null }],
  ['my-order', { game_name: ' ', title: '峡谷', body: '排位' }, { orderName: '峡谷: 排位' }],
  [
    'my-order',
    { detail: [{ price: 50, price_type: 2, talents }] },
    { price: '50', priceUnit: '钻石/小时', companionName: '辰、达人', companionLabel: '双陪' },
  ],
  ['my-order', { detail: [] }, { companions: [], companionName: '—', detailStatus: null }],
  ['my-order', { status: 6 }, { needsCustomerConfirm: true, needsPayment: true }],
  ['my-order', { status: 6, order_type: 1 }, { needsCustomerConfirm: false, needsPayment: false }],
  ['my-order', { pay_price: 0, order_price: 50 }, { actualPayment: '0' }],
  ['my-order', { status: 6, pay_price: 0, order_price: 50 }, { actualPayment: '50' }],
  ['my-order', { order_price: '50', settle_price: 40 }, { actualPayment: '50' }],
  ['my-complete', { pay_price: 50, settle_price: '0' }, { actualPayment: '50' }],
  ['my-complete', { pay_price: 50, settle_price: '40.0' }, { actualPayment: '40' }],
  ['my-complete', { companion_count: 0, companion_type: 3 }, { companionLabel: '三陪' }],
  ['my-complete', { companion_count: 12 }, { companionLabel: undefined }],
  ['my-complete', {}, { companionName: '用户', completeTime: '—' }],
  [
    'exam-order',
    { title: '王者', body: '考核', order_price: 30, status: 0 },
    { orderName: '考核', productTitle: '王者', productSubtitle: '考核', needsPayment: true },
  ],
  [
    'examiner-order',
    { body: '考核', order_price: 30, status: 0 },
    { productTitle: '考核', productSubtitle: '', examPrice: '30', needsPayment: false },
  ],
  ['shop-order', { status: 3 }, { orderName: '商城装扮', statusText: '交易成功', quantity: 1 }],
  [
    'shop-order',
    { status: 5, pay_type: 4, body: '头像框', detail: { name: '七天', amount: '80' } },
    {
      statusText: '已退款',
      price: '80',
      priceUnit: '店存卡',
      shopDetail: { catalogName: '头像框', skuName: '七天', durationDays: 0 },
    },
  ],
])('in %s the order %o shows %o', (kind, order, row) =>
  expect(mapOrderRow(order, kind)).toMatchObject(row),
)

test.each<[OrderListKind, OrderRecord, boolean, boolean, boolean]>([
  ['my-order', { detail: { status: 0 } }, true, false, false],
  ['exam-order', { detail: { status: 1 } }, true, false, false],
  ['my-order', { detail: { status: 1 }, room_id: 5 }, false, false, false],
  ['my-order', { detail: { status: 0 }, status: 0 }, false, false, false],
  ['my-order', { detail: { status: 0 }, status: 5 }, false, false, false],
  ['my-order', { detail: { status: 2 } }, false, true, false],
  ['my-order', { detail: { status: 2 }, is_reviewed: 1 }, false, false, true],
  ['my-complete', { detail: { status: 2 }, is_reviewed: 1 }, false, false, false],
])(
  'in %s %o waits for its room: %s, can be reviewed: %s, is reviewed: %s',
  (kind, order, ...is) => {
    const row = mapOrderRow(order, kind)
    expect([awaitsOrderRoom(row), canReviewOrder(row), hasOrderReview(row)]).toEqual(is)
  },
)
