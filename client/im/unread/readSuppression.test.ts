import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ConversationSummary, NormalizedImMessage } from '@/client/core/im/vocabulary'
import {
  applyRecentlyReadSuppression,
  clearRecentlyReadOnIncoming,
  forgetRecentlyRead,
  isRecentlyRead,
  markRecentlyRead,
} from './readSuppression'

const conversation = (changes: Partial<ConversationSummary> = {}): ConversationSummary => ({
  conversationId: 't_7',
  conversationKey: 'C2Ct_7',
  conversationType: 'C2C',
  kind: 'user',
  title: '小满',
  unreadCount: 4,
  lastMessagePreview: '',
  isPinned: false,
  ...changes,
})

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  forgetRecentlyRead('C2Ct_7')
  forgetRecentlyRead('GROUPg1')
  vi.useRealTimers()
})

test('a conversation read here counts as read for ten seconds', () => {
  markRecentlyRead(' C2Ct_7 ')
  const unread = () => applyRecentlyReadSuppression([conversation()])[0]?.unreadCount
  vi.advanceTimersByTime(9_999)
  expect(unread()).toBe(0)
  vi.advanceTimersByTime(1)
  expect(unread()).toBe(4)
})

test('a conversation without a key is known by its id, and one that was not read stays', () => {
  markRecentlyRead('GROUPg1')
  const group = { conversationKey: ' ', conversationId: 'g1', conversationType: 'GROUP' } as const
  const counts = applyRecentlyReadSuppression([conversation(group), conversation()])
  expect(counts.map(({ unreadCount }) => unreadCount)).toEqual([0, 4])
})

test.each<[Partial<NormalizedImMessage>, string, boolean]>([
  [{ conversationID: 'C2Ct_7' }, 'C2Ct_7', false],
  [{ from: 't_7', to: 't_1' }, 'C2Ct_7', false],
  [{ groupID: 'g1', from: 't_7' }, 'GROUPg1', false],
  [{ conversationType: 'group', to: 'g1' }, 'GROUPg1', false],
  [{ conversationID: 'C2Ct_7', isSelf: true }, 'C2Ct_7', true],
  [{ conversationID: 'C2Ct_7', flow: 'out' }, 'C2Ct_7', true],
  [{ from: 't_8' }, 'C2Ct_7', true],
])('after the message %o, %s counts as read: %s', (message, key, stillRead) => {
  markRecentlyRead(key)
  clearRecentlyReadOnIncoming([{ isSelf: false, ...message }])
  expect(isRecentlyRead(key)).toBe(stillRead)
})
