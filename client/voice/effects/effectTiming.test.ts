import { expect, test, vi } from 'vitest'
import {
  effectEndTimeoutMs,
  raceInitTimeout,
  svgaDurationMs,
  svgaInitTimeoutMs,
} from './effectTiming'

test.each([
  [30, 75, 2500],
  [30, 0, undefined],
  [0, 30, undefined],
])('%i frames a second, %i frames: %s ms', (frameRate, frameCount, duration) =>
  expect(svgaDurationMs({ movie: { frameRate, frameCount } })).toBe(duration),
)

test.each([
  [undefined, 12_000],
  [0, 12_000],
  [799, 1200],
  [801, 1201],
  [5000, 5400],
  [28 * 3_600_000, 30_000],
])('an effect of %s ms is over after %i', (duration, end) =>
  expect(effectEndTimeoutMs(duration)).toBe(end),
)

test.each([
  [0, 15_000],
  [1_000_000, 15_000],
  [4_000_000, 18_000],
  [10_000_000, 33_000],
  [30_000_000, 60_000],
])('a player of %i bytes may take %i ms', (bytes, limit) =>
  expect(svgaInitTimeoutMs(bytes)).toBe(limit),
)

test('a player that comes too late is destroyed, one in time is not', async () => {
  vi.useFakeTimers()
  const start = (delay: number) => {
    const player = { destroy: vi.fn() }
    const coming = new Promise<typeof player>((resolve) => setTimeout(resolve, delay, player))
    const race = raceInitTimeout(coming, 100, 'too late').catch(String)
    return { player, race }
  }
  const [early, late] = [start(99), start(101)]
  await vi.runAllTimersAsync()
  expect(await early.race).toBe(early.player)
  expect(await late.race).toBe('Error: too late')
  expect([early, late].map(({ player }) => player.destroy.mock.calls.length)).toEqual([0, 1])
})
