import { expect, test } from 'vitest'
import type { ChatMessage, FeedItem, MessageContent, RoomMemberView } from '../model/chatTypes'
import {
  appendFeedItems,
  cleared,
  mergeOwnEcho,
  refOf,
  withJoinNotice,
  withoutDeleted,
  withoutMessage,
  withPage,
  withRevoked,
} from './feedItems'

const deer: RoomMemberView = {
  id: 't_10001',
  uid: 10001,
  name: '林间小鹿',
  role: '',
  avatar: '',
  presence: 'online',
}

const messageOf = (
  id: string,
  imMsgSeq?: number,
  more: Partial<ChatMessage> = {},
): ChatMessage => ({
  id,
  rawId: id,
  imMsgSeq,
  member: deer,
  content: { type: 'text', text: '来了' },
  ...more,
})
const itemOf = (message: ChatMessage, optimistic?: boolean): FeedItem => ({
  type: 'message',
  id: message.id,
  message,
  optimistic,
})
const idsOf = (feed: readonly FeedItem[]) =>
  feed.map((item) => (item.type === 'message' ? `${item.id} ${item.message.id}` : item.type))

const sightings = {
  answer: (feed: readonly FeedItem[]) => mergeOwnEcho(feed, 'local-2', messageOf('live', 7)),
  echo: (feed: readonly FeedItem[]) => appendFeedItems(feed, [itemOf(messageOf('live', 7))]),
  history: (feed: readonly FeedItem[]) => withPage(feed, [itemOf(messageOf('room-msg-12', 7))]),
}

test.each([
  ['answer', 'echo', 'history'],
  ['answer', 'history', 'echo'],
  ['echo', 'answer', 'history'],
  ['echo', 'history', 'answer'],
  ['history', 'answer', 'echo'],
  ['history', 'echo', 'answer'],
] as const)('an own message seen by %s, %s and %s shows once, in its place', (...order) => {
  const before = ['local-1', 'local-2', 'local-3'].map((id) => itemOf(messageOf(id), true))
  const after = order.reduce<readonly FeedItem[]>((feed, sight) => sightings[sight](feed), before)
  expect(idsOf(after)).toEqual(['local-1 local-1', 'local-2 live', 'local-3 local-3'])
  expect(after.map((item) => item.type === 'message' && item.optimistic)).toEqual([
    true,
    undefined,
    true,
  ])
})

test('the history goes around what came live while it was on its way', () => {
  const row = (sequence: number) => itemOf(messageOf(`row-${sequence}`, sequence))
  const live = [itemOf(messageOf('live', 7)), itemOf(messageOf('own'), true)]
  const after = withPage(live, [row(6), row(7), row(8)])
  expect(after.map(({ id }) => id)).toEqual(['row-6', 'live', 'row-8', 'own'])
})

test('a sent file goes on being shown from this computer', () => {
  const video = (url: string, duration?: number): MessageContent => ({
    type: 'video',
    url,
    duration,
  })
  const quote = { id: '1', uid: 't_2', user: '', text: '?', type: 'text' } as const
  const own = itemOf(messageOf('local', undefined, { content: video('blob:1', 8), quote }), true)
  const sent = messageOf('live', 7, { content: video('https://a/1.mp4') })
  expect(mergeOwnEcho([own], 'local', sent)).toMatchObject([
    { message: { quote, content: { url: 'blob:1', remoteUrl: 'https://a/1.mp4', duration: 8 } } },
  ])
})

test.each([
  [{ im_msg_id: 'live' }, ['row row', 'gift']],
  [{ msg_id: 12 }, ['live live', 'gift']],
  [{ im_msg_seq: 7 }, ['row row', 'gift']],
  [{ im_msg_seq: 8 }, ['live live', 'gift']],
  [{ im_msg_id: '12' }, ['live live', 'row row', 'gift']],
])('a deletion that names %o leaves %j', (deletion, left) => {
  const payload = { gift: { gift_catalog_id: 1, name: '' }, sender: {}, receiver: {}, quantity: 1 }
  const feed: FeedItem[] = [
    itemOf(messageOf('live', 7)),
    itemOf(messageOf('row', 8, { rawId: 12 })),
    { type: 'gift', id: 'gift-1', gift: payload },
  ]
  expect(idsOf(withoutDeleted(feed, deletion))).toEqual(left)
})

test('a recalled message is found live and in the history', () => {
  const feed = [itemOf(messageOf('live')), itemOf(messageOf('row', 8)), itemOf(messageOf('other'))]
  const after = withRevoked(withRevoked(feed, messageOf('live')), messageOf('unknown', 8))
  expect(after.map((item) => item.type === 'message' && item.message.revoked)).toEqual([
    true,
    true,
    undefined,
  ])
})

test('two people whose messages are numbered for each of them lose none to the other', () => {
  const peer = { ...deer, id: 't_2', uid: undefined, imUserId: 'dev_t_2' }
  const [own, theirs] = [messageOf('row-1', 7), messageOf('row-2', 7, { member: peer })]
  const feed = appendFeedItems([itemOf(own)], [itemOf(theirs)])
  expect(idsOf(feed)).toEqual(['row-1 row-1', 'row-2 row-2'])
  const live = { ID: 'live', from: 't_2', sequence: 7, isSelf: false }
  const revoked = withRevoked(feed, refOf(live))
  expect(revoked.map((item) => item.type === 'message' && item.message.revoked)).toEqual([
    undefined,
    true,
  ])
  expect(idsOf(withoutMessage(feed, own))).toEqual(['row-2 row-2'])
})

test('a clearing takes what was written before it', () => {
  const feed = [
    itemOf(messageOf('old', 7)),
    itemOf(messageOf('new', 9)),
    itemOf(messageOf('own'), true),
  ]
  expect(idsOf(cleared(feed, 8))).toEqual(['notice', 'new new', 'own own'])
  expect(idsOf(cleared(feed))).toEqual(['notice', 'own own'])
})

test('who comes twice in 8 seconds is told of once', () => {
  const once = withJoinNotice([], deer)
  expect(withJoinNotice(once, { ...deer, id: 'other' })).toBe(once)
  expect(withJoinNotice(once, { ...deer, id: 't_7', uid: 7 })).toHaveLength(2)
  const later = once.map((item) => ({ ...item, timestamp: Date.now() - 8000 }))
  expect(withJoinNotice(later, deer)).toHaveLength(2)
})
