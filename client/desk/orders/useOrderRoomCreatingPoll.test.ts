// @vitest-environment happy-dom
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { ApiError } from '@/client/core/http/apiError'
import { onceOnline } from '@/client/core/http/onceOnline'
import { useOrderRoomCreatingPoll } from './useOrderRoomCreatingPoll'

vi.mock('@/client/core/http/untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))
vi.useFakeTimers()
enableAutoUnmount(afterEach)

function showList(refresh = vi.fn(async () => true)) {
  const hasPending = ref(true)
  const enabled = ref(true)
  const list = mount({
    setup: () => useOrderRoomCreatingPoll({ refresh, hasPending, enabled }),
    render: () => null,
  })
  return { refresh, hasPending, enabled, list }
}

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test('after a minute a room is asked for less often, until the list is looked at anew', async () => {
  const { refresh, hasPending, enabled } = showList()
  const asksIn = async (seconds: number) => {
    refresh.mockClear()
    await pass(seconds)
    return refresh.mock.calls.length
  }
  expect([await asksIn(58), await asksIn(60)]).toEqual([29, 2])
  const toggle = async (flag: typeof enabled) => {
    flag.value = false
    await nextTick()
    flag.value = true
    await nextTick()
  }
  for (const lookAnew of [
    () => toggle(enabled),
    () => toggle(hasPending),
    () => window.dispatchEvent(new Event('focus')),
  ]) {
    await lookAnew()
    expect([await asksIn(58), await asksIn(60)]).toEqual([29, 2])
  }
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
  const slow = () => new Promise<boolean>((_, reject) => setTimeout(reject, 5000))
  const { refresh } = showList(vi.fn(slow))
  await pass(5)
  expect(refresh).toHaveBeenCalledTimes(1)
  await pass(1)
  expect(refresh).toHaveBeenCalledTimes(2)
})

test('a server in trouble is asked for the list a few times a minute, unless the list still comes', async () => {
  const unanswered = new ApiError(502, '请求失败（502）', { status: 502 })
  const asksWhile = async (isRead: boolean) => {
    const { refresh, list } = showList(
      vi.fn(async () => {
        onceOnline(unanswered, () => {})
        return isRead
      }),
    )
    await pass(58)
    list.unmount()
    return refresh.mock.calls.length
  }
  expect(await asksWhile(false)).toBeLessThan(8)
  expect(await asksWhile(true)).toBe(30)
})
