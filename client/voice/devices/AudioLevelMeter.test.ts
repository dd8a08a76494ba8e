// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import AudioLevelMeter from './AudioLevelMeter.vue'

test.each([
  [0, 0],
  [1, 1],
  [50, 6],
  [100, 12],
  [130, 12],
])('at level %i, %i bars are lit', (level, lit) =>
  expect(mount(AudioLevelMeter, { props: { level } }).findAll('.bg-success')).toHaveLength(lit),
)
