import { showToast } from '@/client/core/http/toast'
import { getImUserId } from '@/client/core/im/client'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { errorText } from '@/shared/utils/errorText'
import { composedMessages, faceMessage, type OutgoingMessage } from '../chat/outgoing'
import { buildSenderCustomData } from '../chat/senderData'
import { FaceIndex } from '../emoji/faces'
import { randomStickerToken } from '../emoji/stickers'
import type {
  ComposerSendPayload,
  MessageQuote,
  RoomMemberView,
  StickerKind,
} from '../model/chatTypes'
import type { ConversationRef } from './conversationHistory'
import { usePrivateLimit } from './usePrivateLimit'

/** Writes into one chat, whatever the user opens meanwhile. Failures have been told to the user. */
export function useConversationSending({ conversationId, conversationType }: ConversationRef) {
  const address = { type: conversationType, id: conversationId }
  const checkPrivateMessageLimit =
    conversationType === 'C2C' ? usePrivateLimit(conversationId) : async () => {}
  const wardrobe = useAppearanceStore()

  function selfMember(): RoomMemberView {
    const id = getImUserId()
    return {
      id,
      imUserId: id,
      imUid: id,
      userId: id,
      name: '我',
      role: '',
      avatar: '',
      presence: 'online',
      chatBubbleId: wardrobe.appearance?.equipped.chatBubbleId,
    }
  }

  /** The quote goes with the first message. */
  async function deliver(
    messages: OutgoingMessage[],
    failed: string,
    quote?: MessageQuote,
    onLastLeaves = () => {},
  ): Promise<void> {
    try {
      await checkPrivateMessageLimit()
      for (const [index, message] of messages.entries()) {
        const customData = buildSenderCustomData(selfMember(), [], index === 0 ? quote : undefined)
        if (message === messages.at(-1)) onLastLeaves()
        await message.send(address, `local-${crypto.randomUUID()}`, customData)
      }
    } catch (failure) {
      showToast(errorText(failure, failed), 'error')
      throw failure
    }
  }

  return {
    /** From its last part on, the message arrives even if this window is closed. */
    send: (message: Partial<ComposerSendPayload>, onLastLeaves?: () => void) =>
      deliver(composedMessages(message), '发送失败', message.quote, onLastLeaves),
    sendSticker: (kind: StickerKind) =>
      deliver(faceMessage(FaceIndex.STICKER, randomStickerToken(kind)), '贴纸发送失败'),
    /** By its file name. */
    sendOfficialEmoji: (name: string) =>
      deliver(faceMessage(FaceIndex.OFFICIAL_EMOJI, name), '表情发送失败'),
  }
}
