import { expect, test } from 'vitest'
import { countdownAt } from './countdown'

test.each([
  [6_061_000, { text: '101:01 后自动取消', isUrgent: false, isExpired: false }],
  [61_000, { text: '01:01 后自动取消', isUrgent: false, isExpired: false }],
  [60_999, { text: '01:00 后自动取消', isUrgent: true, isExpired: false }],
  [1000, { text: '00:01 后自动取消', isUrgent: true, isExpired: false }],
  [999, { isUrgent: false, isExpired: true }],
  [-5000, { isUrgent: false, isExpired: true }],
])('%d ms before its end a request shows %o', (left, shown) =>
  expect(countdownAt(1e12 + left, 1e12)).toMatchObject(shown),
)

test('a request without an end never expires', () =>
  expect(countdownAt(0, 1e12)).toMatchObject({ isUrgent: false, isExpired: false }))
