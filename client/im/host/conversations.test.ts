import { expect, test } from 'vitest'
import { summarizeConversations } from './conversations'
import { RawMessageCache } from './RawMessageCache'

const summarize = (...conversations: object[]) =>
  summarizeConversations(conversations, new Set(['joined-room']))

test.each([
  [{ conversationID: 'C2C9000002', userProfile: { nick: 'x' } }, 't_9000002', 'system', '系统通知'],
  [{ conversationID: 'C2Ct_5', userProfile: { userID: 't_5', nick: ' ' } }, 't_5', 'user', 't_5'],
  [
    { conversationID: 'GROUPg', groupProfile: { type: 'Work', name: '车队' } },
    'g',
    'group',
    '车队',
  ],
  [{ conversationID: 'GROUPg', type: 'GROUP' }, 'g', 'group', 'GROUPg'],
])('%o is listed as %s (%s) under "%s"', (conversation, conversationId, kind, title) => {
  expect(summarize(conversation)).toMatchObject([
    { conversationId, kind, title, conversationKey: conversation.conversationID },
  ])
})

test.each([
  { conversationID: ' ' },
  { conversationID: 'GROUPr', type: '@TIM#AVCHATROOM' },
  { conversationID: 'GROUPr', groupProfile: { groupID: 'r', type: 'AVChatRoom' } },
  { conversationID: 'GROUPr', groupProfile: { groupID: 'r', groupType: 'Public' } },
  { conversationID: 'GROUPjoined-room' },
  { conversationID: '@TIM#SYSTEM' },
])('%o is not listed', (conversation) => {
  expect(summarize(conversation)).toEqual([])
})

test('pinned conversations come first, then the newest', () => {
  const list = summarize(
    { conversationID: 'C2Cold', lastMessage: { lastTime: 1_700_000_000 } },
    { conversationID: 'C2Cnone', unreadCount: 'many' },
    { conversationID: 'C2Cnew', lastMessage: { time: 1_800_000_000_900 }, unreadCount: 3 },
    { conversationID: 'C2Cpinned', isPinned: true, userProfile: { messageRemindType: 2 } },
  )
  expect(
    list.map((one) => [one.conversationId, one.lastMessageTime, one.unreadCount, one.isMuted]),
  ).toEqual([
    ['pinned', undefined, 0, true],
    ['new', 1_800_000_000, 3, undefined],
    ['old', 1_700_000_000, 0, undefined],
    ['none', undefined, 0, undefined],
  ])
})

test('of 501 messages the one that was seen first is forgotten', () => {
  const cache = new RawMessageCache()
  const messages = Array.from({ length: 501 }, (_, index) => ({ ID: `m${index}` }))
  for (const message of messages.slice(0, 500)) cache.add(message)
  cache.add({ ID: 'm0', isRead: true })
  cache.add({ ID: 'm500' })
  expect(cache.get('m0')).toBeUndefined()
  expect(cache.get('m1')).toEqual({ ID: 'm1' })
})
