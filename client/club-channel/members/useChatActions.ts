import { type Ref, ref, shallowRef } from 'vue'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import type {
  ChatMessage,
  ComposerSendPayload,
  RoomFeed,
  StickerKind,
} from '@/client/im/model/chatTypes'

interface ChatActionsOptions {
  feed: RoomFeed
  chatInRoom: Readonly<Ref<boolean>>
  canManageMessages: Readonly<Ref<boolean>>
  canClearRoomMessages: Readonly<Ref<boolean>>
}

/** What the user does in the room's chat; failures are told by toasts. */
export function useChatActions(options: ChatActionsOptions) {
  const { feed, chatInRoom, canManageMessages, canClearRoomMessages } = options

  /** Also fails after its toast, so that the composer keeps what was written. */
  async function appendSentMessage(message: Partial<ComposerSendPayload>): Promise<void> {
    const failed = '消息发送失败'
    if (!(await attempt(feed.send(message), { failed }))) throw new Error(failed)
  }

  const deleteMessageOpen = ref(false)
  const deleteMessageTarget = shallowRef<ChatMessage>()
  const deleteMessageSubmitting = ref(false)

  function deleteCurrentMessage(message: ChatMessage): void {
    if (!canManageMessages.value) return
    deleteMessageTarget.value = message
    deleteMessageOpen.value = true
  }

  async function confirmDeleteMessage(): Promise<void> {
    const message = deleteMessageTarget.value
    if (!message || !deleteMessageOpen.value || !canManageMessages.value) return
    if (deleteMessageSubmitting.value) return
    deleteMessageSubmitting.value = true
    const texts = { done: '消息已删除', failed: '删除消息失败' }
    deleteMessageOpen.value = !(await attempt(feed.deleteMessage(message), texts))
    deleteMessageSubmitting.value = false
  }

  async function clearRoomMessages(): Promise<void> {
    if (!canClearRoomMessages.value) return
    if (chatInRoom.value) await attempt(feed.clearRoomMessages(), { failed: '清理失败' })
    else showToast('当前不在房间内，无法清理', 'error')
  }

  return {
    appendSentMessage,
    sendStickerMessage: (kind: StickerKind) =>
      attempt(feed.sendSticker(kind), { failed: '贴纸发送失败' }),
    sendOfficialEmojiMessage: (name: string) =>
      attempt(feed.sendOfficialEmoji(name), { failed: '表情发送失败' }),
    recallCurrentMessage: (message: ChatMessage) =>
      attempt(feed.recall(message), { done: '消息已撤回', failed: '撤回消息失败' }),
    deleteCurrentMessage,
    deleteMessageOpen,
    deleteMessageTarget,
    deleteMessageSubmitting,
    confirmDeleteMessage,
    clearRoomMessages,
    loadMoreCurrentRoomHistory: () => attempt(feed.loadMore(), { failed: '加载更早消息失败' }),
  }
}
