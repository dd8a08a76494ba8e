import { expect, test } from 'vitest'
import { barLevels } from './levels'

test('each bar is as high as its part of the waveform swings, and never quite flat', () => {
  const waveform = new Uint8Array(1024).fill(128)
  // The second of 56 parts, the third, and the rest that no bar shows.
  waveform.set([96], 20)
  waveform.set([255], 40)
  waveform.set([0], 1020)
  const levels = barLevels(56, waveform)
  expect(levels.slice(0, 4)).toEqual([0.06, 0.55, 1, 0.06])
  expect([levels.length, levels.at(-1)]).toEqual([56, 0.06])
})
