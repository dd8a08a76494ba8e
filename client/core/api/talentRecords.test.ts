import { expect, test } from 'vitest'
import { buildPayParams, formatNumber } from './currency'
import {
  dedupeTeammates,
  requestIdOf,
  type Teammate,
  toGrabRequest,
  toServiceTalent,
  toTalentListItem,
  toTalentRequest,
  toTalentReview,
  toTalentSkillGame,
  toTeammate,
} from './talentRecords'

test.each([
  [{ request_id: 9, id: 5 }, 9],
  [{ request_id: 0, id: 5 }, 0],
  [{ id: ' 5 ' }, 5],
  [{ request_id: -3 }, 0],
  [{}, 0],
])('the request id of %o is %d', (record, id) => expect(requestIdOf(record)).toBe(id))

test.each([
  [toTalentListItem, { uid: 0, nickname: 'x' }, undefined],
  [toTalentListItem, 'word', undefined],
  [toTalentListItem, { uid: 42, nickname: '  ' }, { uid: 42, nickname: '用户 42', gender: null }],
  [toTalentListItem, { uid: '42', price: '8.5' }, { price: 8.5, avatar: '' }],
  [toGrabRequest, { uid: 3 }, undefined],
  [
    toGrabRequest,
    { id: 9, grab_status: '1', nickname: ' ', buyer_nickname: ' 小鹿 ', user_avatar: 'a.png' },
    { request_id: 9, grab_status: 1, nickname: '小鹿', avatar: 'a.png', quantity: 1, add_price: 0 },
  ],
  [toGrabRequest, { id: 9, grab_status: 2 }, { grab_status: 0, price_type: 1, companion_type: 1 }],
  [toTalentRequest, { id: 0, request_id: 5 }, undefined],
  [
    toTalentRequest,
    { request_id: 5, talents: 'none' },
    {
      id: 5,
      talents: [],
      companion_count: 1,
      buyer: { uid: 0, custom_id: '', nickname: '', avatar: '' },
    },
  ],
  [toTeammate, { talent_uid: 7 }, { nickname: '用户 7', is_cooperate: 2, online_status: 0 }],
  [toTeammate, { talent_uid: 7, is_cooperate: '1' }, { is_cooperate: 1 }],
  [
    toTeammate,
    { talent_uid: 7, is_cooperate: true, is_follow: false },
    { is_cooperate: 1, is_follow: 0 },
  ],
  [toTalentReview, { id: 1, photos: ['', 5, ' a.png '] }, { nickname: '用户', photos: ['a.png'] }],
  [toTalentReview, { id: 1, avatar_frame_static: ' ' }, { avatar_frame_static: null, photos: [] }],
])('%o reads %o as %o', (read, record, fields) => {
  if (fields) expect(read(record)).toMatchObject(fields)
  else expect(read(record)).toBeUndefined()
})

test('fields that the server leaves out stay out', () => {
  expect(toTalentListItem({ uid: 1, price: 'free' })).not.toHaveProperty('price')
  expect(toTeammate({ talent_uid: 1, club_name: ' ' })).not.toHaveProperty('club_name')
})

test.each([
  [null, undefined],
  [-1, undefined],
  [0, 0],
  ['12', 12],
])('a service priced %o costs %o', (price, expected) =>
  expect(toServiceTalent({ uid: 1, price })?.price).toBe(expected),
)

test('a skill tree keeps its readable games and services', () => {
  const services = [{ id: 0 }, 'x', { id: 8, price: '30', is_accept: 2, price_editable: 1 }]
  const list = [{ mode_id: 1, list: [{ level_id: 2, skill_level: ' 王冠 ', services }] }, null]
  expect(toTalentSkillGame({ game_name: ' ', list })).toBeUndefined()
  const game = toTalentSkillGame({ game_name: '峡谷', list })
  expect(game?.list).toHaveLength(1)
  expect(game?.list[0]?.list[0]?.skill_level).toBe('王冠')
  expect(game?.list[0]?.list[0]?.services).toMatchObject([
    { id: 8, price: 30, price_type: 1, is_show: 1, is_accept: 2, price_editable: true },
  ])
})

test('a mutual teammate takes the place of a one-sided one', () => {
  const mate = (talent_uid: number, relation_id: number, is_mutual?: number) =>
    toTeammate({ talent_uid, relation_id, is_mutual }) as Teammate
  const mates = [mate(1, 10), mate(2, 20, 1), mate(1, 11, 1), mate(1, 12, 1), mate(2, 21)]
  expect(dedupeTeammates(mates).map(({ relation_id }) => relation_id)).toEqual([11, 20])
})

test.each([
  [7, { pay_type: 4, user_card_id: 7 }],
  [0, { pay_type: 3 }],
  [-1, { pay_type: 3 }],
  [undefined, { pay_type: 3 }],
])('with the store card %o one pays %o', (card, payment) =>
  expect(buildPayParams(card)).toEqual(payment),
)

test.each([
  [1234567.89125, '1,234,567.891'],
  ['2500', '2,500'],
  ['many', '0'],
  [undefined, '0'],
])('%o is written %s', (value, text) => expect(formatNumber(value)).toBe(text))
