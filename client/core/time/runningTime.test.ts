import { expect, test } from 'vitest'
import { formatRunningTime, formatServiceTime } from './runningTime'

test.each([
  [-900, '00:00'],
  [65_999, '01:05'],
  [3_599_999, '59:59'],
  [3_725_000, '1:02:05'],
])('%d ms are %s', (ms, text) => expect(formatRunningTime(ms)).toBe(text))

test.each([
  [65_999, '00:01:05'],
  [3_725_000, '01:02:05'],
  [360_000_000, '100:00:00'],
])('a service of %d ms shows %s', (ms, text) => expect(formatServiceTime(ms)).toBe(text))
