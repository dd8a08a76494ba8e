import { defineStore, storeToRefs } from 'pinia'
import { onMounted, onUnmounted, ref } from 'vue'
import { getImConversationList } from '@/client/core/im/client'
import {
  onImConnectionChanged,
  onImConversationUpdated,
  onImMessagesReceived,
} from '@/client/core/im/events'
import type { ConversationSummary } from '@/client/core/im/vocabulary'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useSounds } from '@/client/core/sound/useSounds'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'
import { flashMainWindow } from '@/client/core/window/flashMainWindow'
import { applyRecentlyReadSuppression, clearRecentlyReadOnIncoming } from './readSuppression'
import { isSystemNoticeConversation, mergeSystemNoticeConversations } from './systemNotices'

const recountDelay = 320

const useUnreadCounts = defineStore('unreadCounts', () => ({
  notificationUnreadCount: ref(0),
  messageUnreadCount: ref(0),
}))

/** What the last successful recount found; a rise over it is worth a sound. */
let lastCounts: UnreadCounts | undefined
let countFailed = false
let users = 0
let recountTimer: ReturnType<typeof setTimeout> | undefined
let subscriptions: (() => void)[] = []

interface UnreadCounts {
  notices: number
  messages: number
  /** Without those of muted conversations. */
  heardMessages: number
}

/** The unread counts on the main window's badges, kept while any component uses them. */
export function useTitleBarIndicators() {
  const orderUnread = useOrderUnreadStore()

  onMounted(() => {
    users += 1
    if (users === 1) follow()
    void refreshMessageIndicators()
    void orderUnread.refreshPendingAcceptCount()
  })
  onUnmounted(() => {
    users -= 1
    if (users === 0) unfollow()
  })

  return {
    ...storeToRefs(useUnreadCounts()),
    orderUnreadCount: storeToRefs(orderUnread).count,
    refreshMessageIndicators,
  }
}

function follow(): void {
  subscriptions = [
    onImMessagesReceived((messages) => {
      clearRecentlyReadOnIncoming(messages)
      scheduleRecount()
    }),
    onImConversationUpdated(scheduleRecount),
    onImConnectionChanged(({ status }) => {
      if (status === 'online' && countFailed) scheduleRecount()
    }),
  ]
}

function unfollow(): void {
  clearTimeout(recountTimer)
  for (const end of subscriptions) end()
}

function scheduleRecount(): void {
  clearTimeout(recountTimer)
  recountTimer = setTimeout(refreshMessageIndicators, recountDelay)
}

async function refreshMessageIndicators(): Promise<void> {
  countFailed = false
  try {
    const counts = countUnread(await getImConversationList())
    if (lastCounts) announceRise(lastCounts, counts)
    lastCounts = counts
    publish(counts)
  } catch {
    // No list, no badges; the next rise is still measured against what was known before.
    publish({ notices: 0, messages: 0 })
    countFailed = true
  }
}

function publish({ notices, messages }: Omit<UnreadCounts, 'heardMessages'>): void {
  const shown = useUnreadCounts()
  shown.notificationUnreadCount = notices
  shown.messageUnreadCount = messages
}

function countUnread(list: ConversationSummary[]): UnreadCounts {
  const counts = { notices: 0, messages: 0, heardMessages: 0 }
  for (const one of applyRecentlyReadSuppression(mergeSystemNoticeConversations(list))) {
    const unread = Math.max(0, one.unreadCount)
    if (isSystemNoticeConversation(one)) counts.notices += unread
    else {
      counts.messages += unread
      if (!one.isMuted) counts.heardMessages += unread
    }
  }
  return counts
}

function announceRise(before: UnreadCounts, now: UnreadCounts): void {
  // A conversation that isn't muted any more brings no new messages.
  const newMessages = now.messages > before.messages && now.heardMessages > before.heardMessages
  const newNotices = now.notices > before.notices
  if (newMessages || newNotices) useSounds().playMessageSound()
  // Nothing else tells a talent of an order that was placed with them.
  if (newNotices) void useOrderUnreadStore().refreshPendingAcceptCount()
  const { dmFlashEnabled } = usePreferences().preferences.notification
  if (newMessages && dmFlashEnabled) flashMainWindow()
}
