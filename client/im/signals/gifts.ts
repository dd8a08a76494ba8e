import {
  numberOf,
  numbersOf,
  presentFieldsOf,
  presentTextsOf,
  readObject,
  textsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { idOrNone } from '@/client/core/api/voiceRecords'
import { customSignalOf, parseJsonObject } from '@/client/core/im/customMessage'
import { isSystemNoticeAccount } from '@/client/core/im/ids'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { isRecord } from '@/shared/utils/isRecord'
import type { VoiceRoomUpdateSignal } from './roomUpdate'
import { isServerWordOnGifts, isTrustedGiftSender } from './senderRules'

const presentIdsOf = presentFieldsOf(idOrNone)

const toPerson = (person: unknown) => ({
  ...presentIdsOf(person, 'uid'),
  ...presentTextsOf(person, 'nickname', 'avatar'),
})

/** Who gave what to whom, as the server writes it. */
export type GiftSendPayload = NonNullable<ReturnType<typeof readGift>>
export function readGift(value: unknown) {
  const { gift, sender, receiver, quantity } = readObject(value) ?? {}
  if (!isRecord(gift) || !isRecord(sender) || !isRecord(receiver)) return
  const payload = {
    gift: {
      ...numbersOf(gift, 'gift_catalog_id'),
      ...textsOf(gift, 'name'),
      ...presentTextsOf(gift, 'icon', 'anim_url'),
      /** 2 plays in the channel, 3 over the whole window. */
      ...presentIdsOf(gift, 'play_mode'),
    },
    sender: toPerson(sender),
    receiver: toPerson(receiver),
    quantity: numberOf(quantity),
  }
  const isWhole = payload.gift.name && payload.gift.gift_catalog_id > 0 && payload.quantity > 0
  return isWhole ? payload : undefined
}

/** The gift that a room's signal tells of. */
export function giftOfRoomSignal({
  event,
  data,
  sender,
  senderName,
}: VoiceRoomUpdateSignal): GiftSendPayload | undefined {
  const gift = event === 'gift_send' ? readGift(data) : undefined
  if (!gift || !isTrustedGiftSender(sender, gift)) return
  // A giver could call himself the platform.
  const isNamed = isServerWordOnGifts(sender)
  return isNamed ? gift : { ...gift, sender: { ...gift.sender, nickname: senderName } }
}

/** The gift of which the platform tells its receiver. */
export function parseGiftNotice(message: NormalizedImMessage): GiftSendPayload | undefined {
  const notice = customSignalOf(message, 'system_notice')
  if (notice?.msg_type !== 'gift' || !isSystemNoticeAccount(message.from)) return
  return readGift(parseJsonObject(trimmedText(notice.jmp_id) || trimmedText(notice.jump_id)))
}
