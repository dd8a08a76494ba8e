// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import type { ConversationEntry } from './conversations'
import { useSteadyOrder } from './useSteadyOrder'

test('rows keep their places under a pointer that moves, and its own row also while it rests', () => {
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

  const row = document.createElement('button')
  row.dataset.chat = 'c'
  area.append(row)
  row.dispatchEvent(new Event('pointermove', { bubbles: true }))
  vi.advanceTimersByTime(3000)
  listed.value = rows('baedc')
  expect(shown()).toBe('baced')
  area.dispatchEvent(new Event('pointerleave'))
  expect(shown()).toBe('baedc')
})
