// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import type { ConversationEntry } from './conversations'
import { useSteadyOrder } from './useSteadyOrder'

test('rows keep their places under the pointer, until it does something else than pointing', () => {
  vi.useFakeTimers()
  const rows = (ids: string) => [...ids].map((conversationId) => ({ conversationId }))
  const area = document.createElement('div')
  const listed = ref(rows('abc'))
  const steady = effectScope().run(() =>
    useSteadyOrder(ref(area), () => listed.value as ConversationEntry[]),
  )
  const shown = () => steady?.value.map(({ conversationId }) => conversationId).join('')
  expect(shown()).toBe('abc')

  area.dispatchEvent(new Event('pointermove'))
  listed.value = rows('dcab')
  expect(shown()).toBe('abcd')
  area.dispatchEvent(new Event('wheel'))
  expect(shown()).toBe('dcab')

  area.dispatchEvent(new Event('pointermove'))
  listed.value = rows('edcab')
  vi.advanceTimersByTime(2000)
  area.dispatchEvent(new Event('pointermove'))
  vi.advanceTimersByTime(2000)
  expect(shown()).toBe('dcabe')
  vi.advanceTimersByTime(1000)
  expect(shown()).toBe('edcab')
})
