import { afterEach, expect, test, vi } from 'vitest'
import { throttled } from './throttled'

afterEach(() => vi.useRealTimers())

test('what is asked for during a pause comes after it, also when the clock is set back', () => {
  vi.useFakeTimers()
  const task = vi.fn()
  const run = throttled(task, 200)
  const timesAfter = (passed: number) => {
    vi.advanceTimersByTime(passed)
    return task.mock.calls.length
  }
  run()
  vi.setSystemTime(Date.now() - 3_600_000)
  run()
  run()
  expect([timesAfter(199), timesAfter(1), timesAfter(1000)]).toEqual([1, 2, 2])
  run()
  expect(timesAfter(0)).toBe(3)
})
