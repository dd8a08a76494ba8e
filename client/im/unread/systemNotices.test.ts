import { expect, test } from 'vitest'
import type { ConversationSummary } from '@/client/core/im/vocabulary'
import { mergeSystemNoticeConversations } from './systemNotices'

const conversation = (changes: Partial<ConversationSummary>): ConversationSummary => ({
  conversationId: 't_7',
  conversationKey: 'C2Ct_7',
  conversationType: 'C2C',
  kind: 'user',
  title: '小满',
  unreadCount: 1,
  lastMessagePreview: '',
  isPinned: false,
  ...changes,
})
const friend = conversation({})
const group = conversation({ conversationKey: 'GROUPg', conversationType: 'GROUP', kind: 'group' })
const notices = [
  conversation({
    kind: 'system',
    conversationKey: 'C2Ct_9000002',
    unreadCount: 2,
    lastMessageTime: 10,
    isPinned: true,
    avatar: 'notice.png',
  }),
  conversation({
    conversationId: 'system_notice',
    conversationKey: ' ',
    unreadCount: 5,
    lastMessageTime: 30,
    lastMessagePreview: '最新',
    avatar: undefined,
  }),
  conversation({ conversationKey: 'c2cdev_t_9000002', lastMessageTime: 20, isMuted: true }),
] as const

test('all notice accounts are one conversation, in the place of the first', () => {
  const list = [friend, notices[0], group, notices[1], notices[2]]
  expect(mergeSystemNoticeConversations(list)).toEqual([
    friend,
    {
      conversationId: 't_9000002',
      conversationKey: 'C2Csystem_notice',
      conversationType: 'C2C',
      kind: 'system',
      title: '系统通知',
      avatar: 'notice.png',
      unreadCount: 5,
      lastMessageTime: 30,
      lastMessagePreview: '最新',
      isPinned: true,
      isMuted: true,
    },
    group,
  ])
  expect(mergeSystemNoticeConversations(list, { showSystemNotice: false })).toEqual([friend, group])
})

test('without notices an empty conversation stands last', () => {
  const [first, added] = mergeSystemNoticeConversations([friend])
  expect(first).toBe(friend)
  expect(added).toMatchObject({ conversationKey: 'C2Ct_9000002', kind: 'system', unreadCount: 0 })
})
