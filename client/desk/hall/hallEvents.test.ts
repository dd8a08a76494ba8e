import { expect, test } from 'vitest'
import type { AcceptOrderHallHandlers } from '@/client/core/hall/state'
import {
  dispatchTalentOrderEvent,
  normalizeAcceptedTalent,
  normalizeHallRequest,
} from './hallEvents'

const talentFive = {
  request_id: 7,
  talent_uid: 5,
  nickname: '达人 5',
  avatar: '',
  gender: 0,
  order_count: 0,
  good_rate: '0',
}

test.each([
  ['accept', { request_id: '7', uid: 5 }, ['onAcceptEvent', 7], ['onAccept', talentFive]],
  ['accept', { talent_uid: 0 }, ['onAcceptEvent', undefined]],
  ['cancel', { request_id: 7 }, ['onCancel', 7]],
  ['cancel', { request_id: 0 }],
  [
    'cancel_accept',
    { request_id: 7, talent_uid: 5 },
    ['onCancelAccept', { request_id: 7, talent_uid: 5 }],
  ],
  ['cancel_accept', { request_id: 7 }],
  [
    'add_price',
    { request_id: 7, add_price: '20' },
    ['onAddPrice', { request_id: 7, add_price: 20 }],
  ],
  ['add_price', { request_id: 7 }, ['onAddPrice', { request_id: 7, add_price: Number.NaN }]],
  ['request', { any: 'thing' }, ['onRequest', { any: 'thing' }]],
  ['request', null, ['onRequest', {}]],
  ['accept', 'no record', ['onAcceptEvent', undefined]],
  ['gift', { request_id: 7 }],
])('the event "%s" with %o calls %o %o', (event, data, ...calls) => {
  const heard: unknown[] = []
  const handlers = new Proxy<AcceptOrderHallHandlers>(
    {},
    { get: (_, name) => (sent: unknown) => heard.push([name, sent]) },
  )
  const signal = { type: 'voice_room_update', event: 'talent_order', data: { event, data } }
  dispatchTalentOrderEvent(signal as never, [{}, handlers])
  expect(heard).toEqual(calls)
})

test('a talent may lie inside the event, under other names', () => {
  const talent = {
    uid: '5',
    id: 51,
    customId: 88,
    name: ' 小鹿 ',
    sex: 2,
    orderCount: 3,
    goodRate: 98,
  }
  expect(normalizeAcceptedTalent({ request_id: 7, uid: 1, nickname: '老板', talent })).toEqual({
    ...talentFive,
    talent_id: 51,
    custom_id: '88',
    nickname: '老板',
    gender: 2,
    order_count: 3,
    good_rate: '98',
  })
})

test.each([
  [{ request_id: 0, id: -1 }, undefined],
  [{ id: '7' }, { request_id: 7, level_weight: 0, talent_gender: 0, add_price: 0 }],
  [
    {
      request_id: 1,
      request: { id: 7, uid: 0, buyer_uid: 3, nickname: ' ', user_nickname: ' 小鹿 ' },
      order: { id: 8 },
    },
    { request_id: 1, uid: 3, nickname: '小鹿' },
  ],
  [
    { id: 7, service_id: 9, level_weight: '30', price: 0, expire_at: 1709600820, need_audio: '1' },
    { club_service_id: 9, level_weight: 30, expire_at: '1709600820', need_audio: 1 },
  ],
  [{ id: 7, need_audio: 2 }, { need_audio: 0 }],
])('the request %o is read as %o', (record, expected) => {
  const request = normalizeHallRequest(record)
  expect(request).toEqual(expected && expect.objectContaining(expected))
  expect(Object.values(request ?? {})).not.toContain(undefined)
})
