// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { clearSelfMicOffRoom, isSelfMicOffRoom, markSelfMicOffRoom } from './selfIntent'

test('standing up is remembered for that room alone, until it is left', () => {
  markSelfMicOffRoom(900)
  expect([isSelfMicOffRoom(900), isSelfMicOffRoom(901)]).toEqual([true, false])
  clearSelfMicOffRoom()
  expect(isSelfMicOffRoom(900)).toBe(false)
})
