import { expect, test } from 'vitest'
import { resolveAudioPipeline } from './audioProcessing'

test.each([
  [true, true, { quality: 'music', use192: true, applyQosClear: true }],
  [true, false, { quality: 'speech', use192: false, applyQosClear: false }],
  [false, true, { quality: 'speech', use192: false, applyQosClear: false }],
])('developer room %s, best quality wanted %s', (isDev, hqModeEnabled, choice) => {
  expect(resolveAudioPipeline(isDev, { audioQuality: 'speech', hqModeEnabled })).toEqual(choice)
})
