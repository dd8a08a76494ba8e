/** What a user may take off the price of an order. */
export interface Voucher {
  id: number
  name: string
  /** 1 applied by customer service, 2 by the customer when paying. */
  type: number
  /** Diamonds; customer service's vouchers have 0 and pay for any amount. */
  face_value_zs: number
  /** Below this amount it can't be used. */
  least_amount: number
  /** Where it can be used; empty: everywhere. */
  club_ids: number[]
  expire_at: string
}

/** Part of an account. */
export const initialVouchers = () => ({ vouchers: [] as Voucher[] })
