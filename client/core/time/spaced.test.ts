import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { delay } from '@/shared/utils/delay'
import { spaced } from './spaced'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test.each([
  ['quick', 100, 1000],
  ['slow', 1500, 1500],
])(
  'of many calls the first runs at once, the others share a later run of a %s task',
  async (_speed, length, second) => {
    const begun: number[] = []
    const ended: number[] = []
    const start = Date.now()
    const ask = spaced(async () => {
      begun.push(Date.now() - start)
      await delay(length)
    }, 1000)
    const call = () => void ask().then(() => ended.push(Date.now() - start))

    call()
    await vi.advanceTimersByTimeAsync(50)
    call()
    call()
    await vi.runAllTimersAsync()
    expect([begun, ended]).toEqual([
      [0, second],
      [length, second + length, second + length],
    ])
    call()
    expect(begun).toHaveLength(3)
  },
)
