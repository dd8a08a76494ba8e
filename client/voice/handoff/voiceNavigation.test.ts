import { expect, test } from 'vitest'
import { voiceRoom } from '../session/testing/voiceRoom'
import { classifyVoiceNavigation, isSameOrderRoomTarget } from './voiceNavigation'

test.each([
  ['order-room-home', { orderRoomId: '5' }, 12, 'order-room'],
  ['club-home', { clubId: '12' }, undefined, 'none'],
  ['club-home', { clubId: '12' }, 12, 'same-club'],
  ['club-home', { clubId: '13' }, 12, 'switch-club'],
  ['wallet', {}, 12, 'leave-context'],
] as const)('from a room of club %3$s to %1$s %2$o is %4$s', (name, params, clubId, kind) => {
  expect(classifyVoiceNavigation({ name, params }, clubId)).toBe(kind)
})

test.each([
  ['order-room-home', 'order-room-5', true],
  ['order-room-home', 'audition-room-5', false],
  ['club-home', 'order-room-5', false],
])('%s with the room of %s stays in the same order room: %s', (name, id, isSame) => {
  const session = voiceRoom({ target: { id, roomId: 5 } })
  expect(isSameOrderRoomTarget({ name, params: { orderRoomId: '5' } }, session)).toBe(isSame)
})
