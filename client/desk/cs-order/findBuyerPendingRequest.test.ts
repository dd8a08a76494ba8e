import { expect, test, vi } from 'vitest'
import { findBuyerPendingRequest } from './findBuyerPendingRequest'

const page = (...uids: number[]) => uids.map((uid) => ({ id: uid * 10, uid }))

test.each([
  ['on a later page', [page(1, 2), page(3, 7)], 2, { id: 70, uid: 7 }],
  ['under its buyer', [[{ buyer_uid: '7', uid: 1 }]], 1, { buyer_uid: '7', uid: 1 }],
  ['not under another buyer', [[{ buyer_uid: 1, uid: 7 }]], 1, null],
  ['in a record within the answer', [{ data: { list: [null, { uid: 7 }] } }], 1, { uid: 7 }],
  ['not after a short page', [page(1), page(7)], 1, null],
  ['not after the last of all', [{ total: 2, list: page(1, 2) }, page(7)], 1, null],
  ['not when a page comes again', [page(1, 2), page(1, 2), page(7)], 2, null],
])('the request is found %s', async (_, answers, asked, found) => {
  const fetchPage = vi.fn(async (number: number): Promise<unknown> => answers[number - 1])
  expect(await findBuyerPendingRequest(7, fetchPage, 2)).toEqual(found)
  expect(fetchPage).toHaveBeenCalledTimes(asked)
})
