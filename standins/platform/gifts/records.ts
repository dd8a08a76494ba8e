interface GiftCategory {
  category_id: number
  name: string
  icon: string
  sort_order: number
}

export interface Gift {
  gift_catalog_id: number
  category_id: number
  name: string
  icon: string
  gif_url: string
  anim_url: string
  /** 1 normal, 2 shown in the channel, 3 over the whole screen. */
  play_mode: number
  price: number
}

/** A gift that somebody gave. */
interface GiftLogEntry {
  /** 0 outside of rooms. */
  room_id: number
  sender_nickname: string
  sender_avatar: string
  sender_level: number
  receiver: { uid: number; nickname: string }
  gift: Gift
  quantity: number
  created_at: string
}

export const initialGifts = () => ({
  giftCategories: [] as GiftCategory[],
  gifts: [] as Gift[],
  /** Newest first. */
  givenGifts: [] as GiftLogEntry[],
  /** Answers by idempotency key: a call that comes again pays only once. */
  sentGifts: new Map<string, object>(),
})

/** Part of an account. */
export const initialReceivedGifts = () => ({
  /** How often each gift was received. */
  received_gifts: new Map<number, number>(),
  /** Charm coins that wait to be settled. */
  gift_coins: 0,
})
