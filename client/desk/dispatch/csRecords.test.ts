import { expect, test, vi } from 'vitest'
import { mapCsDispatchOrder, mapCsDispatchRequest } from './csRecords'

test.each([
  [
    {},
    {
      title: '陪玩订单',
      status: -1,
      statusText: '-',
      quantityText: '-',
      orderTime: '-',
      talents: [],
    },
  ],
  [{ order_price: 1200 }, { payPriceValue: 1200, totalPrice: '1,200钻石' }],
  [{ pay_price: 0, order_price: 1200 }, { totalPrice: '0钻石' }],
  [
    { quantity: 1.5, price_type: 2 },
    { quantityText: '1.5小时', priceType: 2 },
  ],
  [
    { quantity: 2, price_type: null },
    { quantityText: '2局', priceType: undefined },
  ],
  [{ price: 50, order_price: 999, quantity: 1 }, { unitPrice: 50 }],
  [{ order_price: 240, quantity: 2, companion_type: 3, add_price: 10 }, { unitPrice: 30 }],
  [{ order_price: 240, quantity: 2, companion_count: 0 }, { unitPrice: 120 }],
  [{ order_price: 10, quantity: 1, add_price: 20 }, { unitPrice: 0 }],
  [{ order_price: 240 }, { unitPrice: 0 }],
  [{ game_logo: ' ', cover: 'a.png', game_icon: 'b.png' }, { gameLogo: 'a.png' }],
  [
    { status: 2, pending_renewal: true },
    { canOperate: true, pendingRenewal: true },
  ],
  [
    { status: 6, pending_renewal: {} },
    { canOperate: false, pendingRenewal: false },
  ],
  [
    { talent: [{ uid: 0 }], talent_uid: 42 },
    { talents: [{ uid: 42, nickname: '用户 42', avatar: '', levelName: '', price: 0 }] },
  ],
  [
    { talent: [{ uid: 0, nickname: '辰', level_name: '王者', price: 60 }], talent_uid: 42 },
    { talents: [{ uid: 0, nickname: '辰', avatar: '', levelName: '王者', price: 60 }] },
  ],
])('the order %o is shown with %o', (row, shown) =>
  expect(mapCsDispatchOrder(row)).toMatchObject(shown),
)

test.each([
  [{}, { statusText: '待接单', amountText: '', expireText: '-', expireAtMs: 0, companionCount: 1 }],
  [{ total_price: null, amount: 1200 }, { amountText: '1,200钻石' }],
  [{ total_price: 0, amount: 1200 }, { amountText: '' }],
  [
    { quantity: 2, price_type: 2, companion_type: 3 },
    { quantityText: '2局', companionCount: 3 },
  ],
  [
    { game_name: ' ', title: '峡谷', service_name: '上分' },
    { gameName: '峡谷', serviceTitle: '上分' },
  ],
  [{ status: 0 }, { canOperate: true }],
  [{ status: 1 }, { canOperate: false }],
  [
    { uid: 3, talents: [{ talent_uid: 42, custom_id: 7 }] },
    {
      buyer: { uid: 3, nickname: '用户 3', customId: '' },
      talents: [{ uid: 42, nickname: '用户 42', customId: '7' }],
    },
  ],
])('the request %o is shown with %o', (row, shown) =>
  expect(mapCsDispatchRequest(row)).toMatchObject(shown),
)

test('a request ends for customer service in New York when it ends for its customer', () => {
  vi.stubEnv('TZ', 'America/New_York')
  const { expireAtMs } = mapCsDispatchRequest({ expire_at: '2026-07-01 20:30:00' })
  vi.unstubAllEnvs()
  expect(expireAtMs).toBe(Date.parse('2026-07-01T12:30:00Z'))
})
