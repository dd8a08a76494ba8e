import { tryOnScopeDispose } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import { useQuoteRequest } from '@/client/im/composer/useQuoteRequest'
import { roomGiftTarget } from '@/client/im/room/roomGiftTarget'
import { onGiftSent } from '@/client/wallet/gifts/giftWatcher'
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

  const { quoteRequest, quoteMessage } = useQuoteRequest()
  watch(activeChannelId, () => {
    chatTabMode.value = 'chat'
    giftLog.reset()
    quoteRequest.value = undefined
  })

  const giftTarget = computed(() => roomGiftTarget(activeRoomId.value, () => framedMembers.value))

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
