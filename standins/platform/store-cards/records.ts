/** A prepaid card that a club sells. */
export interface StoreCard {
  id: number
  club_id: number
  name: string
  description: string
  cover: string
  price: number
  /** Face value. */
  diamonds: number
  /** Per cent of the list price that an order costs with this card. */
  discount: number
  min_recharge: number
}

export interface OwnedStoreCard {
  user_card_id: number
  card_id: number
  balance: number
  logs: {
    id: number
    type: number
    type_name: string
    diamonds: number
    balance: number
    created_at: string
  }[]
}

export const initialStoreCards = () => ({ storeCards: [] as StoreCard[] })

/** Part of an account. */
export const initialOwnedCards = () => ({ store_cards: [] as OwnedStoreCard[] })
