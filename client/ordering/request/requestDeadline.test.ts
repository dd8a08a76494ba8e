// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import type { RawRecord } from '@/client/core/api/readers'
import { computeRequestDeadline, storedDeadline } from './requestDeadline'

const now = Date.parse('2024-05-01T04:00:00Z')
const minutes = (count: number) => now + count * 60_000
const [past, recently, soon] = ['2024-05-01 11:00:00', '2024-05-01 11:50:00', '2024-05-01 12:15:00']

test.each<[RawRecord | undefined, number | undefined, number, string?]>([
  [{ expire_at: soon, created_at: recently }, minutes(1), 15],
  [{ expire_at: past, created_at: recently }, minutes(1), 10, '回退到 created_at'],
  [{ create_time: recently }, minutes(1), 10],
  [{ created_at: null, request_time: recently }, undefined, 10],
  // An empty creation time hides the next one.
  [{ created_at: '', create_time: recently }, minutes(1), 1],
  [{ expire_at: past, created_at: past }, minutes(1), 1, '沿用本地截止时间'],
  [{ expire_at: past, created_at: past }, minutes(-1), -60],
  [{ created_at: past }, minutes(-1), -40],
  [undefined, minutes(-1), -1],
  [undefined, undefined, 20],
])('the record %o with the stored time %s ends after %d minutes', (record, stored, after, why) => {
  const { deadline, warning = '' } = computeRequestDeadline(record, stored, now)
  expect((deadline - now) / 60_000).toBe(after)
  expect(warning).toContain(why ?? '')
  expect(Boolean(warning)).toBe(why !== undefined)
})

beforeEach(() => localStorage.clear())

test('a deadline that only the session knows is kept for good', () => {
  sessionStorage.setItem('lm:selfOrderRequestDeadline:7', '5000')
  expect(storedDeadline(7).read()).toBe(5000)
  sessionStorage.clear()
  expect(storedDeadline(7).read()).toBe(5000)
  storedDeadline(7).forget()
  expect(storedDeadline(7).read()).toBeUndefined()
})
