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
