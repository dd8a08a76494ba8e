import { showToast } from '@/client/core/http/toast'
import { getImUserId } from '@/client/core/im/client'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { errorText } from '@/shared/utils/errorText'
import { sendInTurn } from '../chat/leavingMessages'
import { composedMessages, faceMessage, hasFiles, type OutgoingMessage } from '../chat/outgoing'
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
  ): Promise<void> {
    async function sendAll(): Promise<void> {
      await checkPrivateMessageLimit()
      for (const [index, message] of messages.entries()) {
        const customData = buildSenderCustomData(selfMember(), [], index === 0 ? quote : undefined)
        await message.send(address, `local-${crypto.randomUUID()}`, customData)
      }
    }
    try {
      await sendInTurn(conversationId, hasFiles(messages), sendAll)
    } catch (failure) {
      showToast(errorText(failure, failed), 'error')
      throw failure
    }
  }

  return {
    send: (message: Partial<ComposerSendPayload>) =>
      deliver(composedMessages(message), '发送失败', message.quote),
    sendSticker: (kind: StickerKind) =>
      deliver(faceMessage(FaceIndex.STICKER, randomStickerToken(kind)), '贴纸发送失败'),
    /** By its file name. */
    sendOfficialEmoji: (name: string) =>
      deliver(faceMessage(FaceIndex.OFFICIAL_EMOJI, name), '表情发送失败'),
  }
}
