import { onScopeDispose, type Ref, ref, shallowRef } from 'vue'
import {
  deleteImMessage,
  getImMessageList,
  getImUserId,
  revokeImMessage,
} from '@/client/core/im/client'
import {
  onImConnectionChanged,
  onImMessagesReceived,
  onImMessagesRevoked,
} from '@/client/core/im/events'
import { isAtMentioned } from '@/client/core/im/ids'
import { imMessageIdOf, isMessageInConversation } from '@/client/core/im/messages'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { useSounds } from '@/client/core/sound/useSounds'
import { mapGiftFeedItem } from '../chat/liveMessages'
import type { ChatMessage, FeedItem } from '../model/chatTypes'
import { withNewer, withOlder, withoutMessage, withRevoked } from '../room/feedItems'
import { type ConversationRef, openHistory, toMessageItem } from './conversationHistory'

const warnOf = failureWarner(createLogger('IM'))

const timeOf = (item: FeedItem) =>
  (item.type === 'message' ? item.message.timestamp : item.timestamp) ?? 0

/** A private or group chat for as long as it's open: its history, and what is written meanwhile. */
export function useConversationChat({ conversationId, conversationType }: ConversationRef) {
  const conversation = { conversationId, conversationType }
  /** Oldest first. */
  const feedItems = shallowRef<readonly FeedItem[]>([])
  const historyLoading = ref(false)
  const loadingMore = ref(false)
  /** Also while the first page is missing: it can be asked for again. */
  const hasMore = ref(true)

  function show(items: readonly FeedItem[]): void {
    feedItems.value = items.toSorted((one, other) => timeOf(one) - timeOf(other))
  }

  const readOlder = openHistory(conversation)
  async function loadPage(isLoading: Ref<boolean>): Promise<void> {
    isLoading.value = true
    try {
      const page = await readOlder()
      show(withOlder(feedItems.value, page.items))
      hasMore.value = page.hasMore
    } catch (failure) {
      warnOf('聊天记录加载失败')(failure)
    }
    isLoading.value = false
  }

  async function loadMoreHistory(): Promise<void> {
    if (hasMore.value && !historyLoading.value && !loadingMore.value) await loadPage(loadingMore)
  }

  /** Nobody tells again what was written while the line was down. */
  async function catchUp(): Promise<void> {
    const newest = await openHistory(conversation)()
    show(withOlder(feedItems.value, newest.items))
  }

  const ofConversation = (messages: readonly NormalizedImMessage[]) =>
    messages.filter((one) => isMessageInConversation(one, conversationId, conversationType))

  /** The user's own messages come this way too. */
  function receive(received: readonly NormalizedImMessage[]): void {
    const messages = ofConversation(received)
    const items = messages.flatMap((one) => mapGiftFeedItem(one) ?? toMessageItem(one) ?? [])
    if (items.length) show(withNewer(feedItems.value, items))
    const mentionsUser = ({ isSelf, atUserList }: NormalizedImMessage) =>
      !isSelf && isAtMentioned(atUserList, [getImUserId()])
    if (messages.some(mentionsUser)) useSounds().playMessageSound()
  }

  function revoke(revoked: readonly NormalizedImMessage[]): void {
    for (const message of ofConversation(revoked)) {
      feedItems.value = withRevoked(feedItems.value, imMessageIdOf(message), message.sequence)
    }
  }

  /** The server's history has ids of its own: there the message's place in the chat tells. */
  async function messageIdOf({ id, rawId, imMsgSeq }: ChatMessage): Promise<string> {
    if (rawId === id) return id
    const { messageList } = await getImMessageList({ ...conversation, count: 50 })
    const message = messageList.find(({ sequence }) => sequence === imMsgSeq)
    if (!message) throw new Error('消息不存在或已超出可撤回窗口')
    return imMessageIdOf(message)
  }

  async function recall(message: ChatMessage): Promise<void> {
    await revokeImMessage({ ...conversation, messageID: await messageIdOf(message) })
    feedItems.value = withRevoked(feedItems.value, message.id, message.imMsgSeq)
  }

  async function deleteMessage(message: ChatMessage): Promise<void> {
    await deleteImMessage({ ...conversation, messageIDList: [await messageIdOf(message)] })
    const { id: im_msg_id, imMsgSeq: im_msg_seq } = message
    feedItems.value = withoutMessage(feedItems.value, { im_msg_id, im_msg_seq })
  }

  const stops = [
    onImMessagesReceived(receive),
    onImMessagesRevoked(revoke),
    onImConnectionChanged(({ status }) => {
      if (status === 'online') catchUp().catch(warnOf('聊天记录更新失败'))
    }),
  ]
  onScopeDispose(() => {
    for (const stop of stops) stop()
  })
  void loadPage(historyLoading)

  return {
    feedItems,
    historyLoading,
    loadingMore,
    hasMore,
    loadMoreHistory,
    recall,
    deleteMessage,
  }
}
