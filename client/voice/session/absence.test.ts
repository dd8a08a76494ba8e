import { expect, test, vi } from 'vitest'

test('a computer that has slept was away for a minute more', async () => {
  vi.useFakeTimers()
  const { wasAway, watchForSleep } = await import('./absence')
  watchForSleep()
  vi.advanceTimersByTime(60_000)
  expect(wasAway()).toBe(false)
  // No timer runs meanwhile.
  vi.setSystemTime(Date.now() + 30_000)
  expect(wasAway()).toBe(true)
  vi.advanceTimersByTime(59_000)
  expect(wasAway()).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(wasAway()).toBe(false)
  vi.useRealTimers()
})

test.each([
  [2000, false],
  [10_000, true],
])('after %i ms without a line the user may be elsewhere: %s', async (lostFor, isAway) => {
  vi.useFakeTimers()
  vi.resetModules()
  const { noteLine, wasAway } = await import('./absence')
  noteLine(true)
  vi.advanceTimersByTime(lostFor)
  noteLine(false)
  expect(wasAway()).toBe(isAway)
  vi.useRealTimers()
})
