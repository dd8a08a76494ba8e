import { getPrivateMessageList } from '@/client/core/im/chatApi'
import { getImMessageList, getImUserId } from '@/client/core/im/client'
import { parseImNumericUid } from '@/client/core/im/ids'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { parseServerTime } from '@/client/core/time/serverTime'
import { mapImMessageToChatMessage } from '../chat/liveMessages'
import { openServerHistory } from '../chat/serverHistory'
import type { HistoryReader } from '../chat/useHistory'
import type { FeedItem } from '../model/chatTypes'
import type { ConversationEntry } from './conversations'

export type ConversationRef = Pick<ConversationEntry, 'conversationId' | 'conversationType'>

const pageSize = 15
/** What is older the server's history knows for certain; in milliseconds. */
const mostLate = 5000

export function toMessageItem(
  message: NormalizedImMessage,
  options?: { stickerAnimate: boolean },
): FeedItem | undefined {
  const chatMessage = mapImMessageToChatMessage(message, getImUserId(), options)
  return chatMessage && { type: 'message', id: chatMessage.id, message: chatMessage }
}

/** Begins with the newest page. */
export const openHistory = (
  conversation: ConversationRef,
  /** When the last message that is known of was written, in seconds. */
  lastWritten?: number,
): HistoryReader =>
  conversation.conversationType === 'C2C'
    ? openPrivateHistory(conversation.conversationId, lastWritten)
    : openGroupHistory(conversation)

/** The server keeps what two people write to each other. */
function openPrivateHistory(peerId: string, lastWritten?: number): HistoryReader {
  const target_uid = parseImNumericUid(peerId)
  if (!target_uid) return async () => ({ items: [], since: 0, until: 0, isBehind: false })
  const read = openServerHistory(
    (query) => getPrivateMessageList({ target_uid, ...query }, { silent: true }),
    pageSize,
  )
  const written = 1000 * (lastWritten ?? 0)
  const isOld = written > 0 && Date.now() - written > mostLate
  return async () => {
    const { items, since, until } = await read()
    // Two messages, such as a picture and its text, may be of one second.
    const isBehind = isOld ? false : written > until || undefined
    return { items: items.filter(({ type }) => type === 'message'), since, until, isBehind }
  }
}

/** What is written in groups stays with the messaging service, which is never behind. */
function openGroupHistory(conversation: ConversationRef): HistoryReader {
  let nextReqMessageID: string | undefined
  return async () => {
    const query = { ...conversation, count: pageSize, nextReqMessageID }
    const { messageList, isCompleted, ...answer } = await getImMessageList(query)
    nextReqMessageID = answer.nextReqMessageID
    const items = messageList.flatMap(
      (message) => toMessageItem(message, { stickerAnimate: false }) ?? [],
    )
    const timeAt = (place: number) => parseServerTime(messageList.at(place)?.time) ?? 0
    return { items, since: isCompleted ? 0 : timeAt(0), until: timeAt(-1), isBehind: false }
  }
}
