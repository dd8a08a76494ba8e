import { expect, test } from 'vitest'
import type { OrderListKind } from '@/client/ordering/domain/orderStatus'
import { mapOrderRow } from '../records/rows'
import type { OrderRecord } from '../records/schema'
import { cardButtons } from './cardButtons'
import { statusTone } from './statusTone'

const renewal = { renewal_id: 1, quantity: 1, amount: 30 }

/** Games: 0 waits, 1 runs, 2 done, 3 refused. Exams: 2 refused, 4 at the club, 6 failed. */
test.each<[OrderListKind, OrderRecord, tone: string, buttons: string]>([
  ['my-order', { status: 6 }, 'warning', '确认订单 取消订单'],
  ['my-order', { status: 0 }, 'warning', '立即支付'],
  // Its talents have agreed before its customer has.
  ['my-order', { status: 6, detail: { status: 1 } }, 'warning', '确认订单 取消订单'],
  ['my-complete', { status: 6, detail: { status: 1 } }, 'warning', ''],
  ['my-complete', { status: 6, detail: { status: 0 } }, 'warning', ''],
  ['my-order', { status: 1, detail: { status: 0 } }, 'warning', '取消订单'],
  ['my-order', { status: 2, detail: { status: 1 } }, 'success', '房间创建中 结束服务'],
  [
    'my-order',
    { status: 2, room_id: 5, detail: { status: 1 }, pending_renewal: renewal },
    'success',
    '续单支付 进入房间 结束服务',
  ],
  ['my-order', { status: 3, detail: { status: 2 } }, 'neutral', '去评价'],
  ['my-order', { status: 3, detail: { status: 2 }, is_reviewed: 1 }, 'neutral', '查看评价'],
  ['my-order', { status: 5, detail: { status: 1 } }, 'danger', ''],
  ['my-order', { status: 4, detail: { status: 3 } }, 'danger', ''],
  ['my-complete', { detail: { status: 0 } }, 'warning', '接单 拒单'],
  ['my-complete', { detail: { status: 1 } }, 'success', '房间创建中 结束服务'],
  ['my-complete', { detail: { status: 2 }, is_reviewed: 1 }, 'neutral', ''],
  ['exam-order', { detail: { status: 0 } }, 'warning', '取消订单'],
  ['exam-order', { detail: { status: 1 }, room_id: 5 }, 'success', '进入房间'],
  ['exam-order', { detail: { status: 2 } }, 'danger', ''],
  ['exam-order', { detail: { status: 4 } }, 'neutral', ''],
  ['examiner-order', { detail: { status: 0 } }, 'warning', '接单 拒单'],
  ['examiner-order', { detail: { status: 1 } }, 'success', '房间创建中 通过 不通过'],
  ['examiner-order', { detail: { status: 1 }, status: 5 }, 'danger', '通过 不通过'],
  ['examiner-order', { detail: { status: 6 } }, 'danger', ''],
])('in %s the order %o is %s and offers "%s"', (kind, order, tone, buttons) => {
  const row = mapOrderRow(order, kind)
  expect(statusTone(row)).toBe(tone)
  const labels = cardButtons(row).map(({ label }) => label)
  expect(labels.filter((label) => label !== '联系').join(' ')).toBe(buttons)
})

test('every order has somebody to write to, and one with a club its customer service', () => {
  const events = (order: OrderRecord) =>
    cardButtons(mapOrderRow(order, 'my-order')).map(({ event }) => event)
  expect(events({})).toEqual(['contact'])
  expect(events({ club_id: 1 })).toEqual(['contact', 'contactService'])
})
