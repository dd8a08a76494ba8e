// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { getImConversationList } from '@/client/core/im/client'
import type { ConversationSummary } from '@/client/core/im/vocabulary'

const playMessageSound = vi.hoisted(() => vi.fn())
const getTalentOrderList = vi.hoisted(() => vi.fn())
vi.mock('@/client/core/sound/useSounds', () => ({
  useSounds: () => ({ playMessageSound, playOrderSound: vi.fn() }),
}))
vi.mock('@/client/core/im/client', () => ({ getImConversationList: vi.fn() }))
vi.mock('@/client/core/api/talentOrder', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  getTalentOrderList,
}))
const conversationList = vi.mocked(getImConversationList)

let bridge: FakeAppBridge
let badges: ReturnType<typeof import('./useTitleBarIndicators').useTitleBarIndicators>
let mountUser: () => ReturnType<typeof mount>
let preferences: ReturnType<typeof import('@/client/core/preferences/preferences').usePreferences>

beforeEach(async () => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  getTalentOrderList.mockResolvedValue({ total: 1 })
  vi.resetModules()
  setActivePinia(createPinia())
  bridge = installFakeAppBridge()
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  // The counts outlive every component, so each test starts a page of its own.
  const { useTitleBarIndicators } = await import('./useTitleBarIndicators')
  preferences = (await import('@/client/core/preferences/preferences')).usePreferences()
  const User = defineComponent({
    setup() {
      badges = useTitleBarIndicators()
      return () => null
    },
  })
  mountUser = () => mount(User)
})
afterEach(() => vi.useRealTimers())

const conversation = (kind: ConversationSummary['kind'], unreadCount: number) => ({
  conversationId: kind,
  conversationKey: kind === 'group' ? 'GROUPgroup' : `C2C${kind}`,
  conversationType: kind === 'group' ? ('GROUP' as const) : ('C2C' as const),
  kind,
  title: '',
  unreadCount,
  lastMessagePreview: '',
  isPinned: false,
})

function answer(messages: number | Error, notices = 0, isMuted?: true): void {
  if (messages instanceof Error) conversationList.mockRejectedValue(messages)
  else {
    const group = { ...conversation('group', messages), isMuted }
    conversationList.mockResolvedValue([group, conversation('system', notices)])
  }
}

/** The first user comes, with these counts waiting. */
async function start(messages: number | Error, notices = 0) {
  answer(messages, notices)
  const user = mountUser()
  await vi.advanceTimersByTimeAsync(320)
  return user
}

/** The messaging service says that its counts have changed. */
async function report(messages: number | Error, notices = 0, isMuted?: true): Promise<void> {
  answer(messages, notices, isMuted)
  bridge.emit('im', 'onEvent', { type: 'conversationUpdated', data: null })
  await vi.advanceTimersByTimeAsync(640)
}
const shown = () => [badges.messageUnreadCount.value, badges.notificationUnreadCount.value]

test('the first count sets the measure, and a burst of messages is counted every 3 s', async () => {
  await start(3, 2)
  mountUser()
  expect(shown()).toEqual([3, 2])
  expect(playMessageSound).not.toHaveBeenCalled()

  conversationList.mockClear()
  for (let sent = 0; sent < 29; sent++) {
    bridge.emit('im', 'onEvent', { type: 'messageReceived', data: [{ isSelf: false }] })
    await vi.advanceTimersByTimeAsync(300)
  }
  expect(conversationList).toHaveBeenCalledTimes(2)
})

test('what comes into the chat that is being read makes no sound', async () => {
  await start(3)
  conversationList.mockResolvedValueOnce([conversation('group', 4)])
  await report(3)
  expect(playMessageSound).not.toHaveBeenCalled()
  await report(4)
  expect(playMessageSound).toHaveBeenCalledOnce()
})

test('more messages sound and flash, more notices only sound', async () => {
  await start(3, 2)
  await report(3, 3)
  expect(playMessageSound).toHaveBeenCalledTimes(1)
  expect(bridge.window.flashMain).not.toHaveBeenCalled()

  await report(4, 4)
  expect(playMessageSound).toHaveBeenCalledTimes(2)
  expect(bridge.window.flashMain).toHaveBeenCalledExactlyOnceWith(true)

  await report(1, 1)
  expect(playMessageSound).toHaveBeenCalledTimes(2)
})

test('what is muted is counted and not heard, also when it is muted no more', async () => {
  await start(3)
  await report(4, 0, true)
  expect(shown()).toEqual([4, 0])
  await report(4)
  expect(playMessageSound).not.toHaveBeenCalled()
  expect(bridge.window.flashMain).not.toHaveBeenCalled()
})

test('a notice may tell of a new order', async () => {
  await start(0, 2)
  expect(badges.orderUnreadCount.value).toBe(2)
  getTalentOrderList.mockResolvedValue({ total: 2 })
  await report(1, 2)
  expect(badges.orderUnreadCount.value).toBe(2)
  await report(1, 3)
  expect(badges.orderUnreadCount.value).toBe(4)

  // This one is read in the message window as it comes.
  getTalentOrderList.mockResolvedValue({ total: 3 })
  const notice = { isSelf: false, from: 't_9000002' }
  bridge.emit('im', 'onEvent', { type: 'messageReceived', data: [notice] })
  await vi.advanceTimersByTimeAsync(320)
  expect(badges.orderUnreadCount.value).toBe(6)
})

test('many notices have the lists of orders read every few seconds, and once after the last', async () => {
  const { onOrdersChanged } = await import('@/client/core/stores/changedOrders')
  await start(0)
  const reads: number[] = []
  onOrdersChanged(() => reads.push(performance.now()))
  for (let notice = 1; notice <= 50; notice++) {
    await report(0, notice)
    await vi.advanceTimersByTimeAsync(560)
  }
  const last = performance.now()
  await vi.advanceTimersByTimeAsync(5000)
  expect(reads.length).toBeLessThanOrEqual(14)
  expect(reads.at(-1)).toBeGreaterThan(last - 1200)
})

test('nothing flashes under the eyes of the user, or against their wish', async () => {
  await start(0)
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  await report(1)
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  preferences.patch({ notification: { dmFlashEnabled: false } })
  await report(2)
  expect(playMessageSound).toHaveBeenCalledTimes(2)
  expect(bridge.window.flashMain).not.toHaveBeenCalled()
})

test.each([
  [3, 0],
  [4, 1],
])('3 messages, a failure, then %i sound %i times', async (messages, times) => {
  await start(3)
  await report(new Error('IM 未就绪'))
  expect(shown()).toEqual([0, 0])
  await report(messages)
  expect(shown()).toEqual([messages, 0])
  expect(playMessageSound).toHaveBeenCalledTimes(times)
})

test('the badges fill when messaging comes up late', async () => {
  await start(new Error('IM 未就绪'))
  answer(3)
  bridge.emit('im', 'onEvent', { type: 'connection', data: { status: 'online' } })
  await vi.advanceTimersByTimeAsync(320)
  expect(shown()).toEqual([3, 0])
})

test('a count that fails after a newer one leaves the badges alone', async () => {
  await start(3)
  conversationList.mockImplementationOnce(
    () => new Promise((_, reject) => setTimeout(reject, 30_000, new Error('IM 请求超时'))),
  )
  bridge.emit('im', 'onEvent', { type: 'conversationUpdated', data: null })
  await vi.advanceTimersByTimeAsync(320)
  await report(4)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(shown()).toEqual([4, 0])
})

test('counting ends with the last user, and the next one goes on from there', async () => {
  const first = await start(3)
  const second = mountUser()
  first.unmount()
  await report(4)
  expect(playMessageSound).toHaveBeenCalledTimes(1)

  second.unmount()
  conversationList.mockClear()
  await report(5)
  expect(conversationList).not.toHaveBeenCalled()
  expect(shown()).toEqual([4, 0])

  await start(5)
  expect(shown()).toEqual([5, 0])
  expect(playMessageSound).toHaveBeenCalledTimes(2)
})
