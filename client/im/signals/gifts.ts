import { readNumber, readText, trimmedText } from '@/client/core/api/readers'
import type { ServerId } from '@/client/core/api/voiceRecords'
import { customSignalOf, parseJsonObject } from '@/client/core/im/customMessage'
import { isSystemNoticeAccount } from '@/client/core/im/ids'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { isRecord } from '@/shared/utils/isRecord'
import type { VoiceRoomUpdateSignal } from './roomUpdate'
import { isServerWordOnGifts, isTrustedGiftSender } from './senderRules'

interface GiftPerson {
  uid?: ServerId
  nickname?: string
  avatar?: string
}

/** Who gave what to whom, as the server writes it. */
export interface GiftSendPayload {
  gift: {
    gift_catalog_id: ServerId
    name: string
    icon?: string
    anim_url?: string
    /** 2 plays in the channel, 3 over the whole window. */
    play_mode?: ServerId
  }
  sender: GiftPerson
  receiver: GiftPerson
  quantity: ServerId
}

const isPositive = (value: unknown) => (readNumber(value) ?? 0) > 0

export function isGiftSendPayload(value: unknown): value is GiftSendPayload {
  if (!isRecord(value)) return false
  const { gift, sender, receiver, quantity } = value
  if (!isRecord(gift) || !isRecord(sender) || !isRecord(receiver)) return false
  return Boolean(readText(gift.name)) && isPositive(gift.gift_catalog_id) && isPositive(quantity)
}

/** The gift that a room's signal tells of. */
export function giftOfRoomSignal({
  event,
  data,
  sender,
  senderName,
}: VoiceRoomUpdateSignal): GiftSendPayload | undefined {
  if (event !== 'gift_send' || !isGiftSendPayload(data)) return
  if (!isTrustedGiftSender(sender, data)) return
  // A giver could call himself the platform.
  const isNamed = isServerWordOnGifts(sender)
  return isNamed ? data : { ...data, sender: { ...data.sender, nickname: senderName } }
}

/** The gift of which the platform tells its receiver. */
export function parseGiftNotice(message: NormalizedImMessage): GiftSendPayload | undefined {
  const notice = customSignalOf(message, 'system_notice')
  if (notice?.msg_type !== 'gift' || !isSystemNoticeAccount(message.from)) return
  const gift = parseJsonObject(trimmedText(notice.jmp_id) || trimmedText(notice.jump_id))
  return isGiftSendPayload(gift) ? gift : undefined
}
