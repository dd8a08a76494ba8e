import { expect, test } from 'vitest'
import type { Order } from '@/client/core/api/talentOrder'
import { orderInfoRows } from './infoRows'

const order: Order = {
  order_no: 'NO1',
  title: '群星峡谷',
  club_name: '云屿电竞',
  quantity: 3,
  pay_price: '12360',
  detail: [{ accept_time: '2027-01-01 21:04:12', price_type: 1 }],
}

test.each<[why: string, order: Order | null, rows: string[]]>([
  [
    'a whole order',
    order,
    ['NO1', '群星峡谷', '云屿电竞', '3 局', '12,360钻石', '2027-01-01 21:04:12'],
  ],
  ['no order', null, ['NO2', '开黑小队', '-', '-']],
  ['an order that nobody paid', { order_type_name: '陪玩订单' }, ['NO2', '陪玩订单', '-', '-']],
  ['a price of nothing', { order_price: 0 }, ['NO2', '开黑小队', '-', '0钻石']],
])('%s', (_, order, rows) => {
  const known = { orderNo: 'NO2', roomName: '开黑小队' }
  expect(orderInfoRows(order, known).map(([, value]) => value)).toEqual(rows)
})
