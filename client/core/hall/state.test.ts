import { expect, test } from 'vitest'
import { parseTalentOrderSignal } from './state'

const hallEvent = { type: 'voice_room_update', event: 'talent_order', data: { event: 'cancel' } }

test.each([
  ['TIMCustomElem', JSON.stringify(hallEvent), hallEvent],
  ['TIMTextElem', JSON.stringify(hallEvent), null],
  ['TIMCustomElem', '{"type":"voice_room_update","event":"gift_send"}', null],
  ['TIMCustomElem', 'no json', null],
  ['TIMCustomElem', '7', null],
  ['TIMCustomElem', undefined, null],
])('a message of type %s with %s', (type, data, signal) => {
  expect(parseTalentOrderSignal({ type, payload: { data }, isSelf: false })).toEqual(signal)
})
