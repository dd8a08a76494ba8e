import { useDebounceFn } from '@vueuse/core'
import { defineStore, storeToRefs } from 'pinia'
import { onMounted, onUnmounted, ref } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getImConversationList } from '@/client/core/im/client'
import {
  onImConnectionChanged,
  onImConversationUpdated,
  onImMessagesReceived,
} from '@/client/core/im/events'
import { isSystemNoticeAccount } from '@/client/core/im/ids'
import type { ConversationSummary } from '@/client/core/im/vocabulary'
import { tellOrdersChanged } from '@/client/core/stores/changedOrders'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'
import { throttled } from '@/client/core/time/throttled'
import { delay } from '@/shared/utils/delay'
import { announceRise, hasNewMessages, type UnreadCounts } from './announceRise'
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
/** A notice has come since; whoever reads it at once raises no count. */
let noticeCame = false
let users = 0
let subscriptions: (() => void)[] = []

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
      noticeCame ||= messages.some(({ from }) => isSystemNoticeAccount(from))
      scheduleRecount()
    }),
    onImConversationUpdated(scheduleRecount),
    onImConnectionChanged(({ status }) => {
      if (status === 'online' && countFailed) scheduleRecount()
    }),
  ]
}

function unfollow(): void {
  scheduleRecount.cancel()
  for (const end of subscriptions) end()
}

/** A busy room never pauses, and its messages come here too. */
const scheduleRecount = useDebounceFn(() => refreshMessageIndicators(), recountDelay, {
  maxWait: 3000,
})

/** Several lists are read again for it, and notices may come by the dozen. */
const tellOfNotice = throttled(() => tellOrdersChanged(), 5000)

const latestList = latestOnly()

/** Nothing when a newer count has begun: one from before the line broke may fail much later. */
async function count(): Promise<UnreadCounts | undefined> {
  const list = await latestList(getImConversationList())
  return list && countUnread(list)
}

async function refreshMessageIndicators(): Promise<void> {
  countFailed = false
  try {
    let counts = await count()
    if (counts && lastCounts && hasNewMessages(lastCounts, counts)) {
      publish(counts)
      // What comes into the chat that is being read counts for a moment, too.
      await delay(recountDelay)
      counts = await count()
    }
    if (!counts) return
    if (lastCounts) {
      announceRise(lastCounts, counts)
      // Nothing else tells a talent of an order that was placed with them.
      if (noticeCame || counts.notices > lastCounts.notices) {
        void useOrderUnreadStore().refreshPendingAcceptCount()
        tellOfNotice()
      }
    }
    noticeCame = false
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
