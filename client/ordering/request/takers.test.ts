import { expect, test } from 'vitest'
import { normalizeAcceptedTalent } from '@/client/desk/hall/hallEvents'
import { type AcceptedTalent, mergeTakers, parseAcceptedTalents, toTaker } from './takers'

const deer = { talent_uid: 5, talent_id: 51, nickname: '小鹿', good_rate: 98, order_count: 3 }
const listed = { ...toTaker(normalizeAcceptedTalent(deer) as never), acceptedAt: 9 }

test('a detail that knows less takes nothing away, and one that knows more adds it', () => {
  const [poor, rich] = [{}, { price: 30, add_price: '5', order_count: 4, accept_time: 1000 }].map(
    (fields) => parseAcceptedTalents({ talents: [{ talent_uid: 5, ...fields }] }),
  ) as [AcceptedTalent[], AcceptedTalent[]]
  expect(mergeTakers([listed], poor)).toEqual([listed])
  expect(mergeTakers([listed], rich)).toEqual([
    { ...listed, price: 30, addPrice: 5, orderCount: 4, acceptedAt: 9 },
  ])
})

test('new takers follow those listed, by the time they took the request', () => {
  const times = { 1: null, 2: 2000, 3: null, 4: 1000, 5: 500 }
  const accepted_talents = Object.entries(times).map(([uid, accept_time]) => ({ uid, accept_time }))
  const received = parseAcceptedTalents({ accepted_talents: [{}, ...accepted_talents] })
  const gone = { ...listed, talentUid: 6 }
  const uids = mergeTakers([gone, listed], received).map(({ talentUid }) => talentUid)
  expect(uids).toEqual([6, 5, 4, 2, 1, 3])
})
