import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { formatOrderTime, formatRelativeTime } from './orderTimes'

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2024-03-05T12:00:30+08:00') })
})
afterEach(() => {
  vi.useRealTimers()
})

test.each([
  ['2024-03-05 12:01:00', '刚刚'],
  ['2024-03-05 11:59:31', '刚刚'],
  ['2024-03-05 11:01', '59分钟前'],
  ['2024-03-05 11:00', '今天 11:00'],
  ['2024-03-04 23:59:59', '昨天 23:59'],
  ['2024-03-03', '前天 00:00'],
  ['2024-03-02 23:00', '2天前'],
  ['2024-02-27 12:00:31', '6天前'],
  ['2024-02-27 12:00:30', '02月27日 12:00'],
  ['2023-12-31 08:05', '2023年12月31日 08:05'],
  [Date.parse('2024-03-05T11:00+08:00'), '今天 11:00'],
  ['2024-03-05T03:00:00Z', '今天 11:00'],
  ['12', '12'],
  [' 尽快 ', '尽快'],
  ['-', '—'],
  ['—', '—'],
  [null, '—'],
])('at noon of 5 March in Beijing %s is %s', (time, text) =>
  expect(formatRelativeTime(time)).toBe(text),
)

test('where no time is shown is up to the caller', () =>
  expect(formatRelativeTime('', { empty: '-' })).toBe('-'))

test.each([
  ['2024-03-05 12:00:59', '2024-03-05 12:00'],
  ['尽快', '尽快'],
  [' ', '—'],
  [null, '—'],
])('the order time %o reads %s', (time, text) => expect(formatOrderTime(time)).toBe(text))
