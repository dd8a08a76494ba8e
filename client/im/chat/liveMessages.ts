import { readPositiveInteger } from '@/client/core/api/readers'
import { resolveAvatarUrl } from '@/client/core/identity/pictures'
import { isCustomImMessageType } from '@/client/core/im/customMessage'
import { IM_SYSTEM_ID, numericUidOf } from '@/client/core/im/ids'
import { imMessageIdOf } from '@/client/core/im/messages'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { parseServerTime } from '@/client/core/time/serverTime'
import { readFace } from '../emoji/faces'
import type { ChatMessage, FeedItem, MessageContent } from '../model/chatTypes'
import { giftOfRoomSignal } from '../signals/gifts'
import { mapOrderRoomInvite } from '../signals/orderRoomInvite'
import { parseVoiceRoomUpdate } from '../signals/roomUpdate'
import { faceContent, inviteCard, stickerContent } from './contents'
import { readAudioPayload, readImagePayload, readVideoPayload } from './payloads'
import { parseMessageQuote, readSenderCustomData } from './senderData'

const systemSenders = ['administrator', IM_SYSTEM_ID.toLowerCase()]

function contentOf(message: NormalizedImMessage, animate: boolean): MessageContent | undefined {
  const { type = '', payload } = message
  if (/face/i.test(type)) return faceContent(readFace(payload?.index, payload?.data), animate)
  if (/sound|audio/i.test(type)) return readAudioPayload(payload) ?? { type: 'unsupported' }
  if (/video/i.test(type)) return readVideoPayload(payload) ?? { type: 'unsupported' }
  const media = readImagePayload(payload) ?? readVideoPayload(payload) ?? readAudioPayload(payload)
  if (media) return media
  const text = typeof payload?.text === 'string' ? payload.text : ''
  return stickerContent(text, animate) ?? (text.trim() ? { type: 'text', text } : undefined)
}

const timeOf = ({ time }: NormalizedImMessage) => parseServerTime(time) ?? Date.now()

/** Nothing for what isn't chat: signals, the service's own messages, empty texts. */
export function mapImMessageToChatMessage(
  message: NormalizedImMessage,
  selfImUserId: string,
  { stickerAnimate = true } = {},
): ChatMessage | undefined {
  const { type = '', isSelf, cloudCustomData } = message
  const id = imMessageIdOf(message)
  const from = message.from?.trim() || (isSelf ? selfImUserId : '') || 'unknown'
  const isService = systemSenders.includes(from.toLowerCase())
  if (!id || isService || /GroupTip|GroupSystemNotice/.test(type)) return

  const invite = mapOrderRoomInvite(message)
  if (isCustomImMessageType(type) && !invite) return
  const content = invite ? inviteCard(invite) : contentOf(message, stickerAnimate)
  if (!content) return

  const timestamp = timeOf(message)
  return {
    id,
    rawId: id,
    imMsgSeq: readPositiveInteger(message.sequence),
    timestamp,
    revoked: message.isRevoked === true,
    atUserIds: message.atUserList,
    quote: parseMessageQuote(cloudCustomData),
    content,
    member: {
      id: from,
      uid: numericUidOf(from) ?? readPositiveInteger(invite?.inviter_uid),
      imUserId: from,
      userId: from,
      name: message.nick || message.nameCard || invite?.inviter_nickname || from,
      role: '',
      roleLevel: 3,
      avatar: resolveAvatarUrl(message.avatar || invite?.inviter_avatar),
      presence: 'online',
      ...readSenderCustomData(cloudCustomData),
    },
  }
}

/** The room's welcome, below the service's word that somebody has joined. */
export function mapGroupTipNotices(message: NormalizedImMessage, welcomeText: string): FeedItem[] {
  const id = imMessageIdOf(message)
  const isJoin = message.type?.includes('GroupTip') && message.payload?.operationType === 1
  if (!id || !isJoin || !welcomeText) return []
  return [
    {
      type: 'notice',
      id: `im-group-welcome-${id}`,
      tone: 'notice',
      text: welcomeText,
      timestamp: timeOf(message) + 1,
    },
  ]
}

/** The gift of which a room's signal tells. */
export function mapGiftFeedItem(message: NormalizedImMessage): FeedItem | undefined {
  const signal = parseVoiceRoomUpdate(message)
  const gift = signal && giftOfRoomSignal(signal)
  if (!gift) return
  const { seq, ts } = signal
  const imMsgSeq = readPositiveInteger(message.sequence)
  return {
    type: 'gift',
    id: `gift-${seq ?? imMsgSeq ?? (imMessageIdOf(message) || crypto.randomUUID())}`,
    gift,
    imMsgSeq,
    timestamp: parseServerTime(ts ?? message.time),
  }
}
