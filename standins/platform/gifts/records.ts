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

export const initialGifts = () => ({
  giftCategories: [] as GiftCategory[],
  gifts: [] as Gift[],
})

/** Part of an account: how often each gift was received. */
export const initialReceivedGifts = () => ({ received_gifts: new Map<number, number>() })
