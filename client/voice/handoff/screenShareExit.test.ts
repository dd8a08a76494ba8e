import { expect, test } from 'vitest'
import {
  clearPendingScreenShare,
  getPendingScreenShare,
  setPendingScreenShare,
} from './screenShareExit'

test.each([
  ['s1', true],
  [' s2 ', false],
  [undefined, false],
])('after the end of the share %o the one in s2 is known: %s', (ended, isKnown) => {
  setPendingScreenShare('s2 ', 900)
  setPendingScreenShare(' ', 901)
  clearPendingScreenShare(ended)
  expect(getPendingScreenShare()).toEqual(isKnown ? { roomId: 's2', sourceRoomId: 900 } : undefined)
})
