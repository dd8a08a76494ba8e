import { getPrivateMessageList } from '@/client/core/im/chatApi'
import { getImMessageList, getImUserId } from '@/client/core/im/client'
import { parseImNumericUid } from '@/client/core/im/ids'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { mapHistoryRows } from '../chat/history'
import { mapImMessageToChatMessage } from '../chat/liveMessages'
import { readOlderRows } from '../chat/olderRows'
import type { FeedItem } from '../model/chatTypes'
import type { ConversationEntry } from './conversations'

export type ConversationRef = Pick<ConversationEntry, 'conversationId' | 'conversationType'>

/** Answers the next older page, oldest first, and whether there are more. */
type HistoryReader = () => Promise<{ items: FeedItem[]; hasMore: boolean }>

const pageSize = 15

export function toMessageItem(
  message: NormalizedImMessage,
  options?: { stickerAnimate: boolean },
): FeedItem | undefined {
  const chatMessage = mapImMessageToChatMessage(message, getImUserId(), options)
  return chatMessage && { type: 'message', id: chatMessage.id, message: chatMessage }
}

/** Begins with the newest page. */
export const openHistory = (conversation: ConversationRef): HistoryReader =>
  conversation.conversationType === 'C2C'
    ? openPrivateHistory(conversation.conversationId)
    : openGroupHistory(conversation)

/** The server keeps what two people write to each other. */
function openPrivateHistory(peerId: string): HistoryReader {
  const target_uid = parseImNumericUid(peerId)
  if (!target_uid) return async () => ({ items: [], hasMore: false })
  const read = (page: number) =>
    getPrivateMessageList({ target_uid, page, size: pageSize }, { silent: true })
  let reached = { page: 0, total: 0, hasMore: true }
  return async () => {
    const rows = await readOlderRows(read, pageSize, reached)
    reached = rows.reached
    const items = mapHistoryRows(rows.list, useAppearanceStore().publishedItemMap)
    return { items: items.filter(({ type }) => type === 'message'), hasMore: reached.hasMore }
  }
}

/** What is written in groups stays with the messaging service. */
function openGroupHistory(conversation: ConversationRef): HistoryReader {
  let nextReqMessageID: string | undefined
  return async () => {
    const query = { ...conversation, count: pageSize, nextReqMessageID }
    const answer = await getImMessageList(query)
    nextReqMessageID = answer.nextReqMessageID
    const items = answer.messageList.flatMap(
      (message) => toMessageItem(message, { stickerAnimate: false }) ?? [],
    )
    return { items, hasMore: !answer.isCompleted }
  }
}
