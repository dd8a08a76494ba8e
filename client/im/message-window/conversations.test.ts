import { expect, test } from 'vitest'
import { type ConversationEntry, dedupeConversations, withKnownName } from './conversations'

const conversation = (id: string, changes: Partial<ConversationEntry> = {}): ConversationEntry => ({
  conversationId: id,
  conversationKey: `C2C${id}`,
  conversationType: 'C2C',
  kind: 'user',
  title: id,
  unreadCount: 0,
  lastMessagePreview: '',
  isPinned: false,
  ...changes,
})
const older = { unreadCount: 2, lastMessageTime: 10, lastMessagePreview: '在吗', title: '小满' }
const newer = { unreadCount: 3, lastMessageTime: 20, lastMessagePreview: '我到啦', isPinned: true }

test.each([
  ['plain first', [conversation('t_42', older), conversation('dev_t_42', newer)]],
  ['plain last', [conversation('dev_t_42', newer), conversation('t_42', older)]],
])('a peer under two ids is one conversation in the own form (%s)', (_order, list) => {
  expect(dedupeConversations(list, 'dev_t_1')).toEqual([
    conversation('dev_t_42', {
      ...newer,
      title: '小满',
      unreadCount: 5,
      aliasConversationKeys: ['C2Ct_42'],
    }),
  ])
})

test('unread messages count once, though a conversation or the notices are listed twice', () => {
  const notices = { kind: 'system', conversationId: 't_9000002' } as const
  const list = [
    conversation('t_42', older),
    conversation('t_42', older),
    conversation('system_notice', { ...notices, unreadCount: 3 }),
    conversation('t_9000002', { ...notices, unreadCount: 4 }),
  ]
  expect(dedupeConversations(list, 't_1')).toMatchObject([
    { conversationId: 't_42', unreadCount: 2 },
    { unreadCount: 4, aliasConversationKeys: ['C2Csystem_notice'] },
  ])
})

test.each([
  ['t_42', '小满'],
  ['42', '小满'],
  ['C2Cdev_t_42', '小满'],
  ['满满', '满满'],
  ['520', '520'],
])('listed as "%s", somebody known is called %s', (title, shown) => {
  const listed = conversation('dev_t_42', { title })
  expect(withKnownName(listed, conversation('dev_t_42', { title: '小满' })).title).toBe(shown)
})
