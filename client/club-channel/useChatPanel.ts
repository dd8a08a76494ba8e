import { tryOnScopeDispose } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'
import { readPositiveInteger } from '@/client/core/api/readers'
import { buildMessageQuote } from '@/client/im/chat/quotes'
import type { ChatMessage, QuoteRequest } from '@/client/im/model/chatTypes'
import { onGiftSent } from '@/client/wallet/gifts/giftWatcher'
import type { GiftTarget } from '@/client/wallet/gifts/useGiftPanel'
import { useGiftRoomLog } from './gifts/useGiftRoomLog'
import type { ChatTabMode } from './types'
import type { ClubChannelState } from './useClubChannelState'

export type ChatPanel = ReturnType<typeof useChatPanel>

/** The chat's own side of the page: its tabs, what is being answered, and to whom gifts go. */
export function useChatPanel({
  activeChannelId,
  activeRoomId,
  framedMembers,
}: Pick<ClubChannelState, 'activeChannelId' | 'activeRoomId' | 'framedMembers'>) {
  const chatTabMode = ref<ChatTabMode>('chat')
  const giftLog = useGiftRoomLog()
  const loadGiftLog = () => void (activeRoomId.value && giftLog.load(activeRoomId.value))

  function switchChatTab(tab: ChatTabMode): void {
    chatTabMode.value = tab
    if (tab === 'gift-log') loadGiftLog()
  }
  tryOnScopeDispose(
    onGiftSent(({ groupId }) => {
      if (groupId && chatTabMode.value === 'gift-log') loadGiftLog()
    }),
  )

  const quoteRequest = shallowRef<QuoteRequest>()
  let quotes = 0
  function quoteMessage(message: ChatMessage): void {
    const quote = buildMessageQuote(message)
    if (quote) quoteRequest.value = { id: ++quotes, quote }
  }

  watch(activeChannelId, () => {
    chatTabMode.value = 'chat'
    giftLog.reset()
    quoteRequest.value = undefined
  })

  const giftTarget = computed(
    (): GiftTarget => ({
      kind: 'room-all',
      roomId: activeRoomId.value ? String(activeRoomId.value) : undefined,
      candidates: () =>
        framedMembers.value.flatMap(({ uid, name }) => {
          const known = readPositiveInteger(uid)
          return known ? [{ uid: known, nickname: name }] : []
        }),
    }),
  )

  return {
    chatTabMode,
    switchChatTab,
    giftLog,
    loadGiftLog,
    quoteRequest,
    quoteMessage,
    giftTarget,
  }
}
