import { expect, test } from 'vitest'
import { checkAnswer } from '@/client/core/api/checkAnswer'
import { buildOrderListParams } from './orderApi'
import { orderListResult } from './schema'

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
  [{ detail: [{ talents: [{ talent_uid: 7, share_amount: 5 }] }] }, true],
  [{ status: '2' }, false],
  [{ title: null }, false],
  [{ detail: { status: '1' } }, false],
  [{ detail: [{ talents: {} }] }, false],
])('a list with the order %o is accepted: %s', (order, accepted) => {
  const list = [{ order_no: 'SO1' }, order]
  const check = () => checkAnswer(orderListResult, { list })
  if (accepted) expect(check()).toEqual({ list })
  else expect(check).toThrow('list.1')
})
