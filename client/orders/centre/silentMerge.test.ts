import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { mapOrderRow } from '../records/rows'
import type { OrderRecord } from '../records/schema'
import { silentMerge } from './silentMerge'

const rowOf = (order: OrderRecord) => mapOrderRow(order, 'my-order')
const rowsOf = (numbers: string) => [...numbers].map((order_no) => rowOf({ order_no }))

/** Each letter is an order. */
test.each([
  ['abcd', 'acd', true, 'acd', 'one moved on'],
  ['abcd', 'xab', false, 'abcd', 'a new one pushed the last out of the answer'],
  ['abcdef', 'acd', false, 'acdef', 'one moved on, and more are listed than were asked for'],
  ['abcd', 'xyz', false, 'abcd', 'the answer says nothing of these'],
  ['abcd', '', true, '', 'all moved on'],
])(
  'of %s, where the server now says %s (all it has: %s), %s stay: %s',
  (listed, now, isWhole, left) => {
    const merge = (isFiltered: boolean) =>
      silentMerge(rowsOf(listed), { rows: rowsOf(now), isWhole }, isFiltered)
        .map(({ orderNo }) => orderNo)
        .join('')
    expect(merge(true)).toBe(left)
    expect(merge(false)).toBe(listed)
  },
)

test('a listed row stays the same object, takes what is new and loses what is gone', () => {
  const list = reactive(rowsOf('ab'))
  const [row] = list
  Object.assign(row ?? {}, { remark: '带麦' })
  const rows = [rowOf({ order_no: 'a', status: 3, detail: { status: 2 } })]
  const [merged] = silentMerge(list, { rows, isWhole: true }, false)
  expect(merged).toBe(row)
  expect(merged).toMatchObject({ detailStatus: 2, statusText: '已完成', remark: undefined })
})

test.each([
  [88, { detail: { status: 0 } }, 88, 1],
  [0, { detail: { status: 0 }, room_id: 99 }, 99, 1],
  [88, { detail: { status: 2 } }, 88, 2],
])(
  'an order asked itself about room %i outlives a list that lags behind, not one that has moved on',
  (roomId, order, left, status) => {
    const row = Object.assign(rowOf({ order_no: 'a' }), { isProbed: true, detailStatus: 1, roomId })
    const rows = [rowOf({ order_no: 'a', ...order })]
    silentMerge([row], { rows, isWhole: true }, false)
    expect(row).toMatchObject({ detailStatus: status, roomId: left })
  },
)
