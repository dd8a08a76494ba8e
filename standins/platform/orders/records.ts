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
  /** 0 awaits the talent, 1 accepted, 2 done, 3 refused, 4 cancelled; exams have more. */
  talent_status: number
  remark: string
  /** The customer-service agent who placed it; 0 for none. */
  cs_uid: number
  order_time: string
  pay_time: string
  accept_time: string
  finish_time: string
  /** 0 until the order has its voice room; lists learn of it a little later, from `room_since`. */
  room_id: number
  room_since: number
  /** 1 once the customer has reviewed it, even if the review is gone. */
  is_reviewed: number
  /** Who has ended the service; it is over when everybody has. */
  ended_by: number[]
  transfer_from: string
  transfer_to: string
  /** A renewal that customer service placed and the customer hasn't paid. */
  pending_renewal: { renewal_id: number; quantity: number; amount: number; unit: string } | null
  negotiation: Negotiation | null
  /** Set when the order is an exam: its talent is the examiner, its customer the candidate. */
  exam: Exam | null
}

/** 0 awaits the examiner, 1 under way, 2 refused, 3 cancelled, 4 awaits the club, 5 passed, 6 failed. */
interface Exam {
  /** 1 passed, 2 failed; 0 before the verdict. */
  examiner_pass: number
  club_pass: number
  examiner_remark: string
  end_time: string
}

interface Negotiation {
  id: number
  content: string
  refund_amount: number
  /** 0 open, 1 accepted, 2 rejected. */
  status: number
  reply: string
}

/** Something that was bought in the shop. */
export interface ShopOrder {
  order_no: string
  uid: number
  catalog_id: string
  /** 0: for good. */
  duration_days: number
  quantity: number
  pay_price: number
  pay_type: number
  order_time: string
}

export const initialOrders = () => ({
  /** By order number. */
  orders: new Map<string, Order>(),
  shopOrders: [] as ShopOrder[],
  /** How long an accepted order waits for its voice room. */
  roomOpeningMs: 3000,
  /** How long lists still leave out the room that an order has got. */
  roomListLagMs: 5000,
  /** How long a club takes to confirm an exam that was passed. */
  clubVerdictMs: 10_000,
})
