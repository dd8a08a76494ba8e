import { onScopeDispose, shallowRef, toRefs } from 'vue'
import {
  deleteImMessage,
  getImMessageList,
  getImUserId,
  revokeImMessage,
} from '@/client/core/im/client'
import { onImMessagesReceived, onImMessagesRevoked } from '@/client/core/im/events'
import { isAtMentioned, isSameImUser } from '@/client/core/im/ids'
import { imMessageIdOf, isMessageInConversation } from '@/client/core/im/messages'
import { onImBackOnline } from '@/client/core/im/store'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { useSounds } from '@/client/core/sound/useSounds'
import { throttled } from '@/client/core/time/throttled'
import { appendFeedItems, refOf, timeOf, withoutMessage } from '../chat/feedItems'
import { mapGiftFeedItem } from '../chat/liveMessages'
import { useHistory } from '../chat/useHistory'
import type { ChatMessage, FeedItem } from '../model/chatTypes'
import { type ConversationRef, openHistory, toMessageItem } from './conversationHistory'
import type { ConversationEntry } from './conversations'

const warn = failureWarner(createLogger('IM'))('聊天记录加载失败')

/**
 * A private or group chat for as long as it's open: its history, and what is written meanwhile. What
 * was seen of it last is shown until the newest page is there.
 */
export function useConversationChat(
  {
    conversationId,
    conversationType,
    lastMessageTime,
  }: ConversationRef & Pick<ConversationEntry, 'lastMessageTime'>,
  lastSeen: readonly FeedItem[] = [],
) {
  const conversation = { conversationId, conversationType }
  /** Oldest first. */
  const feedItems = shallowRef(lastSeen)
  /** A page that is on its way may still hold them. */
  const deleted: ChatMessage[] = []
  function show(items: readonly FeedItem[]): void {
    feedItems.value = deleted
      .reduce(withoutMessage, items)
      .toSorted((one, other) => timeOf(one) - timeOf(other))
  }
  let lastWritten = lastMessageTime
  const history = useHistory({
    feed: feedItems,
    show,
    open: () => openHistory(conversation, lastWritten),
  })

  const ofConversation = (messages: readonly NormalizedImMessage[]) =>
    messages.filter((one) => isMessageInConversation(one, conversationId, conversationType))

  let waiting: FeedItem[] = []
  function showArrived(): void {
    const arrived = waiting
    waiting = []
    if (arrived.length) show(appendFeedItems(feedItems.value, arrived))
  }
  /** Where many write at once, their messages appear together. */
  const showSoon = throttled(showArrived, 200)

  /** The user's own messages come this way too. */
  function receive(received: readonly NormalizedImMessage[]): void {
    const messages = ofConversation(received)
    waiting.push(...messages.flatMap((one) => mapGiftFeedItem(one) ?? toMessageItem(one) ?? []))
    showSoon()
    const mentionsUser = ({ isSelf, atUserList }: NormalizedImMessage) =>
      !isSelf && isAtMentioned(atUserList, [getImUserId()])
    if (messages.some(mentionsUser)) useSounds().playMessageSound()
  }

  function revoke(revoked: readonly NormalizedImMessage[]): void {
    showArrived()
    for (const message of ofConversation(revoked)) history.revoke(refOf(message))
  }

  /** The server's history has ids of its own: there the message's place in the chat tells. */
  async function messageIdOf({ id, rawId, imMsgSeq = 0, member }: ChatMessage): Promise<string> {
    if (rawId === id) return id
    let nextReqMessageID: string | undefined
    for (;;) {
      const page = await getImMessageList({ ...conversation, count: 50, nextReqMessageID })
      const written = page.messageList.filter(({ from }) => isSameImUser(from, member.imUserId))
      const message = written.find(({ sequence }) => sequence === imMsgSeq)
      if (message) return imMessageIdOf(message)
      const isPassed = written.some(({ sequence = 0 }) => sequence < imMsgSeq)
      if (isPassed || page.isCompleted) throw new Error('消息不存在或已超出可撤回窗口')
      nextReqMessageID = page.nextReqMessageID
    }
  }

  async function recall(message: ChatMessage): Promise<void> {
    await revokeImMessage({ ...conversation, messageID: await messageIdOf(message) })
    history.revoke(message)
  }

  async function deleteMessage(message: ChatMessage): Promise<void> {
    await deleteImMessage({ ...conversation, messageIDList: [await messageIdOf(message)] })
    deleted.push(message)
    show(feedItems.value)
  }

  const stops = [
    onImMessagesReceived(receive),
    onImMessagesRevoked(revoke),
    onImBackOnline(() => {
      lastWritten = undefined
      void history.catchUp()
    }),
    history.reset,
  ]
  onScopeDispose(() => {
    for (const stop of stops) stop()
  })
  void history.catchUp()

  return {
    feedItems,
    ...toRefs(history.state),
    loadMoreHistory: () => history.loadMore().catch(warn),
    recall,
    deleteMessage,
  }
}
