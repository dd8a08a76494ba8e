// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { keepEventsYoung } from './eventTimes'

afterEach(() => vi.useRealTimers())

test('a click reaches every handler after the clock was set back', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  keepEventsYoung()
  const heard = vi.fn()
  const template = '<div @click="heard"><button @click="heard" /></div>'
  const button = mount({ template, setup: () => ({ heard }) }).get('button')
  vi.setSystemTime(Date.now() + 1000)
  await button.trigger('click')
  vi.setSystemTime(Date.now() - 3_600_000)
  await button.trigger('click')
  expect(heard).toHaveBeenCalledTimes(4)
})
