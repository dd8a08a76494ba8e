import { expect, test, vi } from 'vitest'
import { request } from '@/client/core/http/request'
import { placedCsOrders } from './placedCsOrders'

const sent = {
  uid: 7,
  service_id: 1100,
  companion_type: 2,
  quantity: 3,
  talent_uids: ['22', '21'],
  unit_prices: [
    { talent_uid: 22, unit_price: 40 },
    { talent_uid: 21, unit_price: 30 },
  ],
}
const order = { order_no: 'LM1', status: 6, uid: 7, service_id: 1100, quantity: 3 }
const placed = { ...order, talent_uids: [21, 22], order_price: 210 }

test.each([
  ['as sent', {}, placed, true],
  ['paid by voucher', { coupon_id: 9 }, { ...placed, order_price: 0 }, true],
  ['for others', {}, { ...placed, talent_uids: [21, 23] }, false],
  ['at another price', {}, { ...placed, order_price: 180 }, false],
  ['in service already', {}, { ...placed, status: 2 }, false],
])(
  'the order that was just placed is looked for, and one %s is there',
  async (_, more, listed, isIt) => {
    vi.spyOn(request, 'get').mockResolvedValue({ total: 1, list: [listed] })
    const { read, isIt: isSent } = placedCsOrders(1, { ...sent, ...more })
    expect((await read()).find(isSent)?.order_no).toBe(isIt ? 'LM1' : undefined)
  },
)
