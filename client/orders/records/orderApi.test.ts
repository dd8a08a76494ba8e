import { expect, test } from 'vitest'
import { fitting } from '@/client/core/api/checkedRows'
import { buildOrderListParams } from './orderApi'
import { orderRecord } from './schema'

const page = { page: 1, size: 10 }
test.each([
  [
    { category: 1, keyword: ' 辰 ' },
    { category: 1, keyword: '辰' },
  ],
  [
    { category: 3, keyword: 'SO1', status: 2 },
    { category: 3, order_no: 'SO1', status: 2 },
  ],
  [{ category: 1, keyword: ' ' }, { category: 1 }],
])('the search %o asks for %o', (search, params) =>
  expect(buildOrderListParams({ ...page, ...search })).toEqual({ ...page, ...params }),
)

test.each([
  [{ finish_time: null, settle_price: '5', chat_uid: '7', odd: [1] }, true],
  [{ title: null, status: '2', detail: null }, true],
  [{ detail: [{ talents: [{ talent_uid: 7, share_amount: 5 }] }] }, true],
  [{ title: 5, detail: [] }, true],
  [{ detail: { status: 'done' } }, false],
  [{ detail: [{ talents: '7' }] }, false],
])('the order %o is listed: %s', (order, isListed) =>
  expect(fitting(orderRecord)(order) !== undefined).toBe(isListed),
)
