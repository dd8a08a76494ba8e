import { expect, test } from 'vitest'
import { isAllowedFlag, isTrueFlag, screenShareSubRoomId, toCount } from './screenShareSignals'

test('the same share has the same sub-room, however its ids are spaced', () => {
  expect(screenShareSubRoomId(' 1001', ' t_7 ')).toBe('ss_1001_t_7')
  expect(screenShareSubRoomId(1001, 't_7')).toBe('ss_1001_t_7')
})

test.each([
  ['7.9', 7],
  [-3, 0],
  ['many', 0],
  [undefined, 0],
  [Number.POSITIVE_INFINITY, 0],
])('toCount(%o) is %i', (value, expected) => expect(toCount(value)).toBe(expected))

test.each([
  [' TRUE ', true, true],
  [1, true, true],
  [2, false, false],
  ['yes', false, false],
  ['0', false, false],
  [false, false, false],
  [undefined, false, true],
  [null, false, true],
  ['', false, true],
])('the flag %o is set: %o, and allows: %o', (value, isTrue, allows) => {
  expect(isTrueFlag(value)).toBe(isTrue)
  expect(isAllowedFlag(value)).toBe(allows)
})
