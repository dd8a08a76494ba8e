import { useTimeoutFn } from '@vueuse/core'
import { onScopeDispose, type Ref, ref, shallowRef, watch } from 'vue'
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
import { mapGiftFeedItem } from '../chat/liveMessages'
import type { ChatMessage, FeedItem } from '../model/chatTypes'
import {
  appendFeedItems,
  isHoleBelow,
  prependOlderItems,
  refOf,
  withoutMessage,
  withRevoked,
} from '../room/feedItems'
import { type ConversationRef, openHistory, toMessageItem } from './conversationHistory'

const warnOf = failureWarner(createLogger('IM'))

const timeOf = (item: FeedItem) =>
  (item.type === 'message' ? item.message.timestamp : item.timestamp) ?? 0

const newestTime = (items: readonly FeedItem[]) => Math.max(0, ...items.map(timeOf))

/**
 * A private or group chat for as long as it's open: its history, and what is written meanwhile. What
 * was seen of it last is shown until the newest page is there.
 */
export function useConversationChat(
  { conversationId, conversationType }: ConversationRef,
  lastSeen: readonly FeedItem[] = [],
  /** When the newest message was written of which the list knows, in seconds. */
  heardOf: () => number | undefined = () => undefined,
) {
  const conversation = { conversationId, conversationType }
  /** Oldest first. */
  const feedItems = shallowRef(lastSeen)
  const historyLoading = ref(false)
  const loadingMore = ref(false)
  /** Also while the first page is missing: it can be asked for again. */
  const hasMore = ref(true)
  const failed = ref(false)

  function show(items: readonly FeedItem[]): void {
    feedItems.value = items.toSorted((one, other) => timeOf(one) - timeOf(other))
  }

  /** More may have been written since, and some of it taken back. */
  const withoutLastSeen = () => feedItems.value.filter((item) => !lastSeen.includes(item))

  let readOlder = openHistory(conversation)
  async function loadPage(isLoading: Ref<boolean>): Promise<void> {
    const readPage = readOlder
    isLoading.value = true
    failed.value = false
    try {
      const page = await readPage()
      if (readPage === readOlder) {
        const pageEnd = newestTime(page.items)
        const isNewer = (item: FeedItem) => !lastSeen.includes(item) || timeOf(item) > pageEnd
        show(prependOlderItems(feedItems.value.filter(isNewer), page.items))
        hasMore.value = page.hasMore
      }
    } catch (failure) {
      feedItems.value = withoutLastSeen()
      failed.value = true
      warnOf('聊天记录加载失败')(failure)
    }
    isLoading.value = false
  }

  async function loadMoreHistory(): Promise<void> {
    if (hasMore.value && !historyLoading.value && !loadingMore.value) await loadPage(loadingMore)
  }

  /**
   * Nobody tells again what was written while the line was down. Where that is more than a page, the
   * history begins anew: what was shown would stand above a hole.
   */
  async function catchUp(): Promise<void> {
    const before = feedItems.value
    const readPage = openHistory(conversation)
    const { items, hasMore: hasOlder } = await readPage()
    if (items.length && isHoleBelow(before, items)) {
      feedItems.value = feedItems.value.filter((item) => !before.includes(item))
      readOlder = readPage
      hasMore.value = hasOlder
      failed.value = false
    }
    show(prependOlderItems(withoutLastSeen(), items))
  }
  const catchUpQuietly = () => catchUp().catch(warnOf('聊天记录更新失败'))

  /** The server's history may be a moment behind what was seen here or in the list. */
  function isBehind(): boolean {
    const known = withoutLastSeen()
    return known.length < feedItems.value.length || (heardOf() ?? 0) * 1000 > newestTime(known)
  }
  const { start: lookAgain } = useTimeoutFn(
    () => !historyLoading.value && isBehind() && catchUpQuietly(),
    1000,
    { immediate: false },
  )
  watch([historyLoading, heardOf], () => lookAgain())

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
    for (const message of ofConversation(revoked)) {
      feedItems.value = withRevoked(feedItems.value, refOf(message))
    }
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
    feedItems.value = withRevoked(feedItems.value, message)
  }

  async function deleteMessage(message: ChatMessage): Promise<void> {
    await deleteImMessage({ ...conversation, messageIDList: [await messageIdOf(message)] })
    feedItems.value = withoutMessage(feedItems.value, message)
  }

  const stops = [
    onImMessagesReceived(receive),
    onImMessagesRevoked(revoke),
    onImBackOnline(catchUpQuietly),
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
    failed,
    loadMoreHistory,
    recall,
    deleteMessage,
  }
}
