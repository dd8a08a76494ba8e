import { expect, test } from 'vitest'
import { classifyVoiceNavigation } from './voiceNavigation'

test.each([
  ['order-room-home', { orderRoomId: '5' }, 12, 'order-room'],
  ['club-home', { clubId: '12' }, undefined, 'none'],
  ['club-home', { clubId: '12' }, 12, 'same-club'],
  ['club-home', { clubId: '13' }, 12, 'switch-club'],
  ['wallet', {}, 12, 'leave-context'],
] as const)('from a room of club %3$s to %1$s %2$o is %4$s', (name, params, clubId, kind) => {
  expect(classifyVoiceNavigation({ name, params }, clubId)).toBe(kind)
})
