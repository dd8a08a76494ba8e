// @vitest-environment happy-dom
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { noteUnanswered } from '../http/onceOnline'
import ErrorState from './ErrorState.vue'

vi.mock('../http/untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))
enableAutoUnmount(afterEach)

test('what failed is tried by itself once the server is back, as long as it shows and is no room', async () => {
  vi.useFakeTimers()
  noteUnanswered()
  const [page, room, left] = [{}, { manual: true }, {}].map((props) => mount(ErrorState, { props }))
  left?.unmount()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([page, room, left].map((one) => one?.emitted('retry')?.length)).toEqual([
    1,
    undefined,
    undefined,
  ])
  vi.useRealTimers()
})
