import { useDebounceFn, useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, ref, watch } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import {
  deleteImConversation,
  getImConversationList,
  getImUserId,
  markImConversationRead,
  pinImConversation,
  setImMessageRemindType,
  toPeerImUserId,
} from '@/client/core/im/client'
import {
  onImConnectionChanged,
  onImConversationUpdated,
  onImMessagesReceived,
} from '@/client/core/im/events'
import { buildConversationId } from '@/client/core/im/ids'
import { imMessagePreview, isMessageInConversation } from '@/client/core/im/messages'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { throttled } from '@/client/core/time/throttled'
import { inListOrder } from '../model/conversationOrder'
import {
  applyRecentlyReadSuppression,
  clearRecentlyReadOnIncoming,
  forgetRecentlyRead,
  markRecentlyRead,
} from '../unread/readSuppression'
import { isSystemNoticeConversation, mergeSystemNoticeConversations } from '../unread/systemNotices'
import {
  allConversationKeys,
  type ConversationEntry,
  type ConversationTarget,
  dedupeConversations,
  type MessageWindowTab,
  withKnownName,
} from './conversations'
import { useNoticeCount } from './useNoticeCount'

const remindType = { heard: 0, muted: 2 }

const isIn =
  ({ conversationId, conversationType }: ConversationEntry) =>
  (message: NormalizedImMessage) =>
    isMessageInConversation(message, conversationId, conversationType)

/** The user's conversations, kept up to date as messages come; one of them may be open. */
export function useConversations(selected: () => ConversationEntry | undefined) {
  const listed = ref<ConversationEntry[]>([])
  /** Opened here, and unknown to the messaging service until somebody writes. */
  const opened = ref<ConversationEntry[]>([])
  const all = computed(() => [...listed.value, ...opened.value])
  const notices = useNoticeCount()
  const loaded = ref(false)
  /** There is nothing to show for it. */
  const failed = ref(false)

  const shown = computed((): ConversationEntry[] =>
    mergeSystemNoticeConversations(all.value, { showSystemNotice: notices.exist.value }).sort(
      inListOrder,
    ),
  )
  const ofTab = (tab: MessageWindowTab) =>
    shown.value.filter((entry) => (entry.conversationType === 'GROUP') === (tab === 'group'))

  const isSelected = (entry: ConversationEntry) =>
    entry.conversationId === selected()?.conversationId
  /** As it's listed now, or not any more: another device may have deleted it. */
  const open = computed(() => all.value.find(isSelected))

  function unreadIn(entry: ConversationEntry): number {
    if (isSelected(entry)) return 0
    const { kind, unreadCount } = entry
    return kind === 'system' ? Math.max(unreadCount, notices.unread.value) : unreadCount
  }
  const unreadOfTab = (tab: MessageWindowTab) =>
    ofTab(tab).reduce((sum, entry) => sum + unreadIn(entry), 0)
  const unread = computed(() => ({ chat: unreadOfTab('chat'), group: unreadOfTab('group') }))

  const latest = latestOnly()
  async function loadList(): Promise<void> {
    try {
      const answer = await latest(getImConversationList())
      if (!answer) return
      const list = dedupeConversations(applyRecentlyReadSuppression(answer), getImUserId())
      const known = new Map(all.value.map((entry) => [entry.conversationId, entry]))
      listed.value = list.map((entry) => withKnownName(entry, known.get(entry.conversationId)))
      const isListed = new Set(list.map(({ conversationId }) => conversationId))
      opened.value = opened.value.filter(({ conversationId }) => !isListed.has(conversationId))
      failed.value = false
    } catch {
      failed.value = !all.value.length
    }
  }

  async function refresh(): Promise<void> {
    await Promise.all([loadList(), notices.refresh()])
    loaded.value = true
  }
  // A busy room never pauses, and its messages come here too.
  const refreshSoon = useDebounceFn(loadList, 300, { maxWait: 3000 })
  onScopeDispose(refreshSoon.cancel)
  /** Changes with every notice that comes, and when they are read elsewhere. */
  const noticeMark = () =>
    listed.value
      .filter(isSystemNoticeConversation)
      .map(({ unreadCount, lastMessageTime }) => `${unreadCount} ${lastMessageTime}`)
      .join()
  watch(noticeMark, () => void notices.refresh())

  async function markRead(entry: ConversationEntry): Promise<void> {
    const keys = allConversationKeys(entry)
    entry.unreadCount = 0
    for (const key of keys) markRecentlyRead(key)
    try {
      await Promise.all(keys.map(markImConversationRead))
    } catch (failure) {
      for (const key of keys) forgetRecentlyRead(key)
      throw failure
    } finally {
      void refreshSoon()
    }
  }

  async function togglePinned(entry: ConversationEntry): Promise<void> {
    const isPinned = !entry.isPinned
    await Promise.all(allConversationKeys(entry).map((key) => pinImConversation(key, isPinned)))
    entry.isPinned = isPinned
  }

  async function toggleMuted(entry: ConversationEntry): Promise<void> {
    const type = entry.isMuted ? remindType.heard : remindType.muted
    await Promise.all(allConversationKeys(entry).map((key) => setImMessageRemindType(key, type)))
    entry.isMuted = entry.isMuted ? undefined : true
  }

  async function remove(entry: ConversationEntry): Promise<void> {
    await Promise.all(allConversationKeys(entry).map((key) => deleteImConversation(key)))
    const isOther = (one: ConversationEntry) => one.conversationId !== entry.conversationId
    listed.value = listed.value.filter(isOther)
    opened.value = opened.value.filter(isOther)
    void refreshSoon()
  }

  /** The conversation with somebody, who may not have been written to yet. */
  function entryFor(target: ConversationTarget): ConversationEntry {
    const { conversationType: type, conversationId: id } = target
    const conversationId = type === 'C2C' ? toPeerImUserId(id) : id
    const known = all.value.find((entry) => entry.conversationId === conversationId)
    if (known) return known
    const entry: ConversationEntry = {
      ...target,
      conversationId,
      conversationKey: buildConversationId(conversationId, type),
      title: target.title || (type === 'GROUP' ? '群聊' : conversationId),
      unreadCount: 0,
      lastMessagePreview: '',
      isPinned: false,
    }
    opened.value = [entry, ...opened.value]
    return entry
  }

  function applyLivePreviews(messages: NormalizedImMessage[]): void {
    clearRecentlyReadOnIncoming(messages)
    for (const entry of all.value) {
      const newest = messages.findLast(isIn(entry))
      if (!newest) continue
      entry.lastMessagePreview = imMessagePreview(newest)
      entry.lastMessageTime = newest.time ?? entry.lastMessageTime
    }
    const chat = selected()
    if (chat && messages.filter(({ isSelf }) => !isSelf).some(isIn(chat))) readOpenChat()
    void refreshSoon()
  }

  /** What comes into the open chat is read once the user looks at the window. */
  const readOpenChat = throttled(() => {
    const chat = selected()
    const isSeen = chat && chat.kind !== 'system' && document.hasFocus()
    if (isSeen) markRead(chat).catch(() => undefined)
  }, 300)
  useEventListener('focus', readOpenChat)

  onScopeDispose(onImMessagesReceived(applyLivePreviews))
  // Another device of the user's changes the list too.
  onScopeDispose(onImConversationUpdated(refreshSoon))
  onScopeDispose(
    onImConnectionChanged(({ status }) => {
      if (status !== 'online') return
      // The open chat fetches what was missed, and nobody will tell of it.
      readOpenChat()
      void refresh()
    }),
  )
  void refresh()

  return {
    open,
    ofTab,
    unreadIn,
    unread,
    loaded,
    failed,
    refresh,
    entryFor,
    markRead,
    togglePinned,
    toggleMuted,
    remove,
  }
}
