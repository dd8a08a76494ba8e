// @vitest-environment happy-dom
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { useOrderRoomCreatingPoll } from './useOrderRoomCreatingPoll'

vi.useFakeTimers()
enableAutoUnmount(afterEach)

function showList(refresh = vi.fn(async () => {})) {
  const hasPending = ref(true)
  const enabled = ref(true)
  const list = mount({
    setup: () => useOrderRoomCreatingPoll({ refresh, hasPending, enabled }),
    render: () => null,
  })
  return { refresh, hasPending, enabled, list }
}

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test('a room that never comes costs 30 reloads, and as many again when the list is looked at anew', async () => {
  const { refresh, hasPending, enabled } = showList()
  expect(refresh).toHaveBeenCalledTimes(1)
  await pass(58)
  expect(refresh).toHaveBeenCalledTimes(30)
  await pass(100)
  expect(refresh).toHaveBeenCalledTimes(30)
  expect(vi.getTimerCount()).toBe(0)

  enabled.value = false
  await nextTick()
  enabled.value = true
  await nextTick()
  expect(refresh).toHaveBeenCalledTimes(31)
  await pass(100)
  expect(refresh).toHaveBeenCalledTimes(60)
  window.dispatchEvent(new Event('focus'))
  await pass(100)
  expect(refresh).toHaveBeenCalledTimes(90)

  hasPending.value = false
  await nextTick()
  hasPending.value = true
  await pass(100)
  expect(refresh).toHaveBeenCalledTimes(120)
})

test('lists poll side by side until each is done', async () => {
  const one = showList()
  const other = showList()
  await pass(2)
  one.list.unmount()
  await pass(2)
  expect([one, other].map(({ refresh }) => refresh.mock.calls.length)).toEqual([2, 3])
  other.hasPending.value = false
  await nextTick()
  expect(vi.getTimerCount()).toBe(0)
})

test('a slow reload is not overtaken by the next, and a failed one is just a try', async () => {
  const slow = () => new Promise<void>((_, reject) => setTimeout(reject, 5000))
  const { refresh } = showList(vi.fn(slow))
  await pass(5)
  expect(refresh).toHaveBeenCalledTimes(1)
  await pass(1)
  expect(refresh).toHaveBeenCalledTimes(2)
})
