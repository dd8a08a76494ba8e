import { z } from 'zod'
import { digits, words } from '@/client/core/api/checkedRows'
import { numberOf, readText } from '@/client/core/api/readers'

const number = digits.optional()
const text = words.optional()

export const giftCategory = z.looseObject({
  category_id: digits,
  name: words,
  icon: text,
  sort_order: number,
})
export type GiftCategory = z.infer<typeof giftCategory>

export const giftCatalogItem = z.looseObject({
  gift_catalog_id: digits,
  category_id: number,
  name: words,
  icon: text,
  gif_url: text,
  /** The animation that plays when the gift is sent. */
  anim_url: text,
  /** 2 plays in the channel, 3 over the whole window. */
  play_mode: z.union([z.number(), z.string()]).optional(),
  /** Diamonds; some gifts carry it under another name: see `giftPriceOf`. */
  price: number,
  owned_quantity: number,
})
export type GiftCatalogItem = z.infer<typeof giftCatalogItem>

export const giftPriceOf = ({ price, diamond, diamonds }: GiftCatalogItem): number =>
  numberOf(price ?? diamond ?? diamonds)

const person = z.looseObject({ uid: number, nickname: text, avatar: text }).optional()

export const giftRoomLogEntry = z.looseObject({
  sender_nickname: text,
  sender_avatar: text,
  receiver_nickname: text,
  receiver_avatar: text,
  sender: person,
  receiver: person,
  gift: z
    .looseObject({ gift_catalog_id: number, name: text, icon: text, anim_url: text })
    .optional(),
  gift_catalog_id: number,
  gift_name: text,
  gift_icon: text,
  quantity: number,
  total_value: number,
  created_at: text,
  ts: number,
  member_level: number,
  sender_level: number,
})
/** A gift that was sent in a room. */
export type GiftRoomLogEntry = z.infer<typeof giftRoomLogEntry>

export const giftLogReceiverName = ({ receiver_nickname, receiver }: GiftRoomLogEntry): string =>
  readText(receiver_nickname) ?? readText(receiver?.nickname) ?? ''
export const giftLogGiftName = ({ gift_name, gift }: GiftRoomLogEntry): string =>
  readText(gift_name) ?? readText(gift?.name) ?? ''
export const giftLogGiftIcon = ({ gift_icon, gift }: GiftRoomLogEntry): string =>
  readText(gift_icon) ?? readText(gift?.icon) ?? ''

export const giftLogMemberLevel = ({ member_level, sender_level }: GiftRoomLogEntry) =>
  member_level || sender_level

export const giftWallItem = z.looseObject({
  gift_catalog_id: number,
  name: text,
  icon: text,
  gif_url: text,
  quantity: number,
  value: number,
})
/** How often somebody was given a gift. */
export type GiftWallItem = z.infer<typeof giftWallItem>

export const giftWallItemQuantity = ({ quantity }: GiftWallItem): number => numberOf(quantity)
