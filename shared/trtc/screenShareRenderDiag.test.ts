/*
 * Feeds fixed times into the statistics, so the sums can be worked out by hand.
 */
import { expect, test } from 'vitest'
import { screenShareRenderDiag } from './screenShareRenderDiag'

test('a window is summed up when it is over, and the next one begins empty', () => {
  const diag = screenShareRenderDiag()
  expect(diag.flushIfDue(5000)).toBeUndefined()
  for (const [arrival, work] of [
    [100, 4],
    [120, 20],
    [170, -1],
    [180, Number.NaN],
  ] as const) {
    diag.noteArrival(arrival)
    diag.noteWork(work)
  }
  diag.noteBacklog()
  expect(diag.flushIfDue(2099)).toBeUndefined()
  // The gaps 20, 50 and 10 average 26.7; the work 4, 20, 0 and 0 averages 6, as -1 and NaN count
  // as 0.
  expect(diag.flushIfDue(2100)).toEqual({
    frames: 4,
    avgIntervalMs: 26.7,
    maxIntervalMs: 50,
    arrivalFps: 2,
    avgWorkMs: 6,
    maxWorkMs: 20,
    slowWorkFrames: 1,
    backlogFrames: 1,
    windowMs: 2000,
  })
  diag.noteArrival(3000)
  expect(diag.flushIfDue(4100)).toMatchObject({ frames: 1, avgIntervalMs: 0, backlogFrames: 0 })
})
