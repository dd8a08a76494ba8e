import { expect, test } from 'vitest'
import { formatRunningTime } from './runningTime'

test.each([
  [-900, '00:00'],
  [65_999, '01:05'],
  [3_599_999, '59:59'],
  [3_725_000, '1:02:05'],
])('%d ms are %s', (ms, text) => expect(formatRunningTime(ms)).toBe(text))
