// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import * as im from '@/client/core/im/client'
import type { ConversationSummary, NormalizedImMessage } from '@/client/core/im/vocabulary'
import type { ConversationEntry } from './conversations'
import { getUnreadNotificationCount } from './notificationApi'
import { useConversations } from './useConversations'

vi.mock('@/client/core/im/client', async () => {
  const { toImUserIdLike } = await import('@/client/core/im/ids')
  return {
    getImUserId: () => 't_1',
    toPeerImUserId: (id: string) => toImUserIdLike(id, 't_1'),
    getImConversationList: vi.fn(),
    markImConversationRead: vi.fn(),
    pinImConversation: vi.fn(),
    deleteImConversation: vi.fn(),
  }
})
vi.mock('./notificationApi', () => ({
  getUnreadNotificationCount: vi.fn(async () => 3),
  getNotificationList: async () => ({ total: 5, list: [] }),
}))

const conversation = (id: string, changes: Partial<ConversationSummary> = {}) => ({
  conversationId: id,
  conversationKey: `C2C${id}`,
  conversationType: 'C2C' as const,
  kind: 'user' as const,
  title: `用户 ${id}`,
  unreadCount: 0,
  lastMessagePreview: '',
  isPinned: false,
  ...changes,
})

let bridge: FakeAppBridge
const selected = ref<ConversationEntry>()
/** What the messaging service lists. */
const serve = (...list: ConversationSummary[]) =>
  vi.mocked(im.getImConversationList).mockImplementation(async () => structuredClone(list))
const keysRead = () => vi.mocked(im.markImConversationRead).mock.calls.map(([key]) => key)

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
  bridge = installFakeAppBridge({ role: 'message' })
  selected.value = undefined
})

async function open(...list: ConversationSummary[]) {
  serve(...list)
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const conversations = scope.run(() => useConversations(() => selected.value))
  if (!conversations) throw new Error('The scope has ended')
  await vi.advanceTimersByTimeAsync(0)
  const { ofTab, unreadIn } = conversations
  const unread = () =>
    Object.fromEntries(ofTab('chat').map((one) => [one.conversationId, unreadIn(one)]))
  const entry = (id: string) => {
    const found = ofTab('chat').find(({ conversationId }) => conversationId === id)
    if (!found) throw new Error(`${id} isn't listed`)
    return found
  }
  return { ...conversations, unread, entry }
}

const soon = () => vi.advanceTimersByTimeAsync(300)
const receive = (message: Partial<NormalizedImMessage>) =>
  bridge.emit('im', 'onEvent', { type: 'messageReceived', data: [{ isSelf: false, ...message }] })

test('a peer is read under all his ids, and stays read while the service still counts', async () => {
  const { refresh, unread, entry, markRead } = await open(
    conversation('t_7', { unreadCount: 2 }),
    conversation('dev_t_7', { unreadCount: 3 }),
  )
  await refresh()
  expect(unread()).toEqual({ t_7: 5, t_9000002: 3 })

  await markRead(entry('t_7'))
  await soon()
  expect(keysRead()).toEqual(['C2Ct_7', 'C2Cdev_t_7'])
  expect(unread()).toMatchObject({ t_7: 0 })

  receive({ conversationID: 'C2Ct_7', from: 't_7', payload: { text: '在吗' }, time: 20 })
  expect(entry('t_7').lastMessagePreview).toBe('在吗')
  await soon()
  expect(unread()).toMatchObject({ t_7: 2 })
})

test('what is pinned or muted elsewhere shows, and so does its end', async () => {
  const { ofTab } = await open(
    conversation('t_7', { isPinned: true, isMuted: true }),
    conversation('t_8', { lastMessageTime: 20 }),
  )
  const shown = () => ofTab('chat').map((one) => [one.conversationId, one.isPinned, one.isMuted])
  expect(shown()[0]).toEqual(['t_7', true, true])
  serve(conversation('t_7'), conversation('t_8', { lastMessageTime: 20 }))
  bridge.emit('im', 'onEvent', { type: 'conversationUpdated', data: [] })
  await soon()
  expect(shown().slice(0, 2)).toEqual([
    ['t_8', false, undefined],
    ['t_7', false, undefined],
  ])
})

test('the server is asked for notices when one comes, and not for each signal of a room', async () => {
  const notices = { kind: 'system' as const, unreadCount: 1 }
  await open(conversation('t_9000002', notices))
  const asked = vi.mocked(getUnreadNotificationCount).mockClear()
  receive({ groupID: 'room-1', type: 'TIMCustomElem' })
  await soon()
  expect(asked).not.toHaveBeenCalled()
  serve(conversation('t_9000002', { ...notices, unreadCount: 2 }))
  receive({ conversationID: 'C2Ct_9000002', from: 't_9000002' })
  await soon()
  expect(asked).toHaveBeenCalledOnce()
})

test('somebody new keeps his name and place until the service lists him, then there is one of him', async () => {
  const { refresh, entryFor, ofTab } = await open()
  const target = { conversationId: 'dev_t_7', conversationType: 'C2C', kind: 'user' } as const
  const opened = entryFor({ ...target, title: '小鹿' })
  await refresh()
  expect(entryFor(target)).toEqual(opened)
  serve(conversation('t_7', { title: 't_7', lastMessageTime: 20 }))
  await refresh()
  expect(ofTab('chat').map(({ title }) => title)).toEqual(['小鹿', '系统通知'])
})

test('what comes into the open chat is read as soon as the user is at the window', async () => {
  const { entry } = await open(conversation('t_7'), conversation('t_8'))
  selected.value = entry('t_7')
  const focus = vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  receive({ conversationID: 'C2Ct_8', from: 't_8' })
  receive({ conversationID: 'C2Ct_7', from: 't_7' })
  expect(keysRead()).toEqual(['C2Ct_7'])

  focus.mockReturnValue(false)
  serve(conversation('t_7', { unreadCount: 1 }), conversation('t_8'))
  receive({ conversationID: 'C2Ct_7', from: 't_7' })
  await soon()
  expect(keysRead()).toHaveLength(1)
  focus.mockReturnValue(true)
  window.dispatchEvent(new Event('focus'))
  await soon()
  expect(keysRead()).toHaveLength(2)
  bridge.emit('im', 'onEvent', { type: 'connection', data: { status: 'online' } })
  await soon()
  expect(keysRead()).toHaveLength(3)

  serve()
  bridge.emit('im', 'onEvent', { type: 'conversationUpdated', data: [] })
  await soon()
  receive({ conversationID: 'C2Ct_7', from: 't_7' })
  await soon()
  expect(keysRead()).toHaveLength(4)
})
