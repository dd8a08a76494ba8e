import { expect, test } from 'vitest'
import { companionTypeName } from './companionTypes'
import {
  countOrderCompanions,
  joinTalentNames,
  orderTalents,
  pickOrderChatTalent,
} from './orderRecords'

const [first, second] = [{ talent_uid: 7 }, { talent_uid: 8, im_user_id: 't_9' }]

test.each([
  [{ detail: [{ talents: [first] }, { talents: [second] }], talents: [second] }, [first]],
  [{ detail: { talents: [] }, talents: [second, null] }, [second]],
  [
    { accept_uid: 't_88', chat_nickname: '遥', im_user_id: 'dev_t_88' },
    [{ talent_uid: 88, nickname: '遥', im_user_id: 'dev_t_88' }],
  ],
  [{ accept_uid: 0 }, []],
  [null, []],
])('the talents of %o are %o', (order, talents) => expect(orderTalents(order)).toEqual(talents))

test.each([
  [{ chat_uid: '8' }, second],
  [{ chat_uid: 't_9', accept_uid: 7 }, second],
  [{ chat_uid: 5, accept_uid: 8 }, second],
  [{ accept_uid: 5 }, first],
])('of two talents the chat of %o is with %o', (order, talent) =>
  expect(pickOrderChatTalent({ ...order, detail: { talents: [first, second] } })).toBe(talent),
)

test('no talent of the order itself is written to', () =>
  expect(pickOrderChatTalent({ chat_uid: 7, talents: [first] })).toBeUndefined())

test('talents without a name are left out', () => {
  expect(joinTalentNames([{ name: ' ' }, { nickname: '辰' }, { name: '', nickname: ' 遥 ' }])).toBe(
    '辰、遥',
  )
  expect(joinTalentNames([])).toBe('—')
})

test.each([
  [{ companion_count: '2.7' }, 2],
  [{ companion_count: 0, companion_type: 3, detail: { companion_count: 5 } }, 3],
  [{ companion_count: null, detail: { companion_count: 5 } }, 5],
  [{ companion_type: 11, detail: [{ companion_type: 4 }, { companion_type: 5 }] }, 4],
  [{ talents: [first, second] }, 2],
  [{}, 1],
  [undefined, 1],
])('%o has %d companions', (order, count) => expect(countOrderCompanions(order)).toBe(count))

test.each([
  [0, '单陪'],
  [11, '单陪'],
  [2.5, '单陪'],
  ['很多', '单陪'],
  ['10', '十陪'],
])('the companion type %o is %s', (value, name) => expect(companionTypeName(value)).toBe(name))
