import { expect, test } from 'vitest'
import { refreshLabel } from './refreshLabel'

test.each([
  [-3, '刚刚'],
  [9.9, '刚刚'],
  [10, '10秒前'],
  [59, '50秒前'],
  [60, '1分钟前'],
  [69, '1分钟前'],
  [70, '1分10秒前'],
  [3599, '59分50秒前'],
  [3600, '1小时前'],
  [86_399, '23小时前'],
  [86_400, '1天前'],
])('a list loaded %d s ago was refreshed "%s"', (seconds, label) =>
  expect(refreshLabel(seconds)).toBe(label),
)
