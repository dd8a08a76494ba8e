export interface Order {
  order_no: string
  /** The customer. */
  uid: number
  club_id: number
  service_id: number
  talent_uids: number[]
  companion_type: number
  quantity: number
  /** Diamonds for one unit of the first talent. */
  price: number
  /** The same for each of the talents, in their order. */
  prices: number[]
  pay_price: number
  /** What each talent got at the end. */
  settle_price: number
  /** 3 diamonds, 4 a store card. */
  pay_type: number
  user_card_id: number
  /** The voucher that paid a part; 0 for none. */
  coupon_id: number
  /** 1 placed, 2 in service, 3 done, 4 cancelled, 5 refunded, 6 awaits the customer, 7 transferred. */
  status: number
  /** 0 awaits the talent, 1 accepted, 2 done, 3 refused, 4 cancelled. */
  talent_status: number
  remark: string
  /** The customer-service agent who placed it; 0 for none. */
  cs_uid: number
  order_time: string
  pay_time: string
  accept_time: string
  finish_time: string
  room_id: number
  /** The sides that have ended the service; it is over when both have. */
  ended_by: string[]
  transfer_from: string
  transfer_to: string
  /** A renewal that customer service placed and the customer hasn't paid. */
  pending_renewal: { renewal_id: number; quantity: number; amount: number; unit: string } | null
  negotiation: Negotiation | null
}

interface Negotiation {
  id: number
  content: string
  refund_amount: number
  /** 0 open, 1 accepted, 2 rejected. */
  status: number
  reply: string
}

export const initialOrders = () => ({
  /** By order number. */
  orders: new Map<string, Order>(),
})
