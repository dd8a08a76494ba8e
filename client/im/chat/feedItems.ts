import { numericUidOf } from '@/client/core/im/ids'
import { imMessageIdOf } from '@/client/core/im/messages'
import { identityKeysOf, matchesIdentity } from '@/client/core/im/roomIdentity'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { isolated } from '@/shared/utils/isolated'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import type { ChatMessage, FeedItem, MessageContent, RoomMemberView } from '../model/chatTypes'
import type { VoiceRoomDeleteMsgSignal } from '../signals/roomCommands'

/** What a chat shows, oldest first. */
export type Feed = readonly FeedItem[]
type MessageItem = Extract<FeedItem, { type: 'message' }>

/** Its place in the room's group. */
export function sequenceOf(item: FeedItem): number | undefined {
  if (item.type === 'message') return item.message.imMsgSeq
  return item.type === 'gift' ? item.imMsgSeq : undefined
}

/** What tells which message is meant, live or in the history. */
export interface MessageRef extends Pick<ChatMessage, 'id' | 'imMsgSeq'> {
  member: Pick<RoomMemberView, 'uid' | 'imUserId'>
}

export const refOf = (message: NormalizedImMessage): MessageRef => ({
  id: imMessageIdOf(message),
  imMsgSeq: message.sequence,
  member: { imUserId: message.from },
})

/**
 * The one key that a live message and its history row share. In private chats each of the two may be
 * counted for himself.
 */
const placeOf = ({ imMsgSeq, member: { uid, imUserId } }: MessageRef) =>
  imMsgSeq && `${imMsgSeq} ${numericUidOf(uid ?? imUserId) ?? ''}`

/** Two sightings of one item share at least one of these. */
const keysOf = (item: FeedItem) =>
  item.type === 'message'
    ? [item.id, item.message.id, placeOf(item.message)].filter(Boolean)
    : [item.id]

const isMeant = ({ message }: MessageItem, meant: MessageRef) =>
  message.id === meant.id || (placeOf(meant) && placeOf(meant) === placeOf(message))

export const isOnItsWay = (item: FeedItem) => item.type === 'message' && item.optimistic

export const isRevoked = (item: FeedItem): item is MessageItem =>
  item.type === 'message' && item.message.revoked === true

export const timeOf = (item: FeedItem) =>
  (item.type === 'message' ? item.message.timestamp : item.timestamp) ?? 0

/** By the server's clock: notices and what is on its way are dated by this computer's. */
export const newestTime = (feed: Feed) =>
  Math.max(
    0,
    ...feed.map((item) => (item.type === 'notice' || isOnItsWay(item) ? 0 : timeOf(item))),
  )

function firstByKey(items: Feed) {
  const first = new Map<unknown, FeedItem>()
  for (const item of items) {
    for (const key of keysOf(item)) if (!first.has(key)) first.set(key, item)
  }
  return first
}

/** Finds in a chat what was seen elsewhere. */
export function finderIn(feed: Feed) {
  const first = firstByKey(feed)
  return (item: FeedItem) =>
    keysOf(item)
      .map((key) => first.get(key))
      .find(Boolean)
}

export function appendFeedItems(feed: Feed, items: Feed): Feed {
  const first = firstByKey([...feed, ...items])
  const isNew = (item: FeedItem) => keysOf(item).every((key) => first.get(key) === item)
  return [...feed, ...items.filter(isNew)]
}

/**
 * With a page of the history around what is shown already, which stays as it is. Rows that are newer
 * than all of that go below the first `end` items.
 */
export function withPage(feed: Feed, page: Feed, end = 0): Feed {
  const findShown = finderIn(feed)
  const all = [...feed]
  let place = Math.max(end, feed.findLastIndex(finderIn(page)) + 1)
  for (const row of page.toReversed()) {
    const shown = findShown(row)
    if (shown) {
      place = all.indexOf(shown)
      continue
    }
    // Notices and gifts are in no history: among its rows they stand by their time.
    const isLater = (item?: FeedItem) =>
      item && item.type !== 'message' && timeOf(item) > timeOf(row)
    while (isLater(all[place - 1])) place -= 1
    all.splice(place, 0, row)
  }
  return all
}

export const changeMessages = (feed: Feed, change: (item: MessageItem) => MessageItem): Feed =>
  feed.map((item) => (item.type === 'message' ? change(item) : item))

/** A file goes on being shown from this computer; others find it at its remote address. */
function mergeEchoContent(own: MessageContent, sent: MessageContent): MessageContent {
  const isFile = sent.type === 'image' || sent.type === 'video' || sent.type === 'audio'
  if (!isFile || own.type !== sent.type) return sent
  const remoteUrl = sent.remoteUrl ?? sent.url
  const small = sent.type === 'image' && { smallUrl: sent.url }
  return { ...own, ...withoutAbsent(sent), ...small, url: own.url, remoteUrl }
}

/** The own message has arrived, and is now the one that everybody has. */
export function mergeOwnEcho(feed: Feed, itemId: string, sent: ChatMessage): Feed {
  const own = feed.find((item) => item.id === itemId)
  if (own?.type !== 'message') return feed
  const { member, quote, content } = own.message
  const message = {
    ...sent,
    member,
    quote: sent.quote ?? quote,
    content: mergeEchoContent(content, sent.content),
  }
  const confirmed: FeedItem = { type: 'message', id: itemId, message }
  const keys = keysOf(confirmed)
  return feed
    .map((item) => (item === own ? confirmed : item))
    .filter((item) => item === confirmed || !keysOf(item).some((key) => keys.includes(key)))
}

const filesOn = (feed: Feed) =>
  feed.flatMap((item) => {
    const content = item.type === 'message' ? item.message.content : undefined
    return content && 'url' in content && content.url.startsWith('blob:') ? content.url : []
  })

/** The user's own files stay in memory for as long as they are shown. */
export function releaseFiles(shown: Feed, kept: Feed): void {
  const used = new Set(filesOn(kept))
  for (const url of filesOn(shown)) if (!used.has(url)) URL.revokeObjectURL(url)
}

/** Sending failed: of these messages those stay that have reached the others. */
export const withoutUnsent = (feed: Feed, ids: readonly string[]): Feed =>
  feed.filter((item) => !isOnItsWay(item) || !ids.includes(item.id))

export const withoutMessage = (feed: Feed, meant: MessageRef): Feed =>
  feed.filter((item) => item.type !== 'message' || !isMeant(item, meant))

/** A room's group counts all its messages together. */
export const withoutDeleted = (
  feed: Feed,
  { im_msg_id, im_msg_seq, msg_id }: Partial<VoiceRoomDeleteMsgSignal>,
): Feed =>
  feed.filter((item) => {
    if (item.type !== 'message') return true
    const { id, rawId, imMsgSeq } = item.message
    const isDeleted =
      (im_msg_id && im_msg_id === id) ||
      (msg_id && msg_id === rawId) ||
      (im_msg_seq && im_msg_seq === imMsgSeq)
    return !isDeleted
  })

export const withRevoked = (feed: Feed, meant: MessageRef): Feed =>
  changeMessages(feed, (item) =>
    isMeant(item, meant) ? { ...item, message: { ...item.message, revoked: true } } : item,
  )

/** What was written after a clearing, or is on its way, stays. */
export const cleared = (feed: Feed, sequence = Number.POSITIVE_INFINITY): Feed => [
  {
    type: 'notice',
    id: `clear-msg-${crypto.randomUUID()}`,
    tone: 'system',
    text: '管理员执行了消息清屏',
    timestamp: Date.now(),
  },
  ...feed.filter((item) => isOnItsWay(item) || (sequenceOf(item) ?? 0) > sequence),
]

/** Somebody who comes, goes and comes again at once is told of once. */
const joinNoticeGap = 8000

export function withJoinNotice(feed: Feed, member: RoomMemberView): Feed {
  const now = Date.now()
  const keys = identityKeysOf(member)
  const isTold = feed.some(
    (item) =>
      item.type === 'notice' &&
      item.tone === 'join' &&
      now - (item.timestamp ?? 0) < joinNoticeGap &&
      matchesIdentity(item.member, keys),
  )
  if (isTold) return feed
  const id = `join-${crypto.randomUUID()}`
  const text = `${isolated(member.name.trim() || '有人')} 进入了房间`
  return [...feed, { type: 'notice', id, tone: 'join', text, timestamp: now, member }]
}

/** Messages that don't say which bubble their sender wears get the one that the room knows of. */
export function withChatBubbles(
  feed: Feed,
  bubbleOf: (member: RoomMemberView) => string | undefined = () => undefined,
): Feed {
  return changeMessages(feed, (item) => {
    const { member } = item.message
    const chatBubbleId = member.chatBubbleId || bubbleOf(member)?.trim()
    if (chatBubbleId === member.chatBubbleId) return item
    return { ...item, message: { ...item.message, member: { ...member, chatBubbleId } } }
  })
}
