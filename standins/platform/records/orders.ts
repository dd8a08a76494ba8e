export interface Order {
  order_no: string
  /** The customer. */
  uid: number
  club_id: number
  service_id: number
  talent_uids: number[]
  companion_type: number
  quantity: number
  /** Diamonds for one unit of one talent. */
  price: number
  pay_price: number
  /** 3 diamonds, 4 a store card. */
  pay_type: number
  user_card_id: number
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

export interface Negotiation {
  id: number
  content: string
  refund_amount: number
  /** 0 open, 1 accepted, 2 rejected. */
  status: number
  reply: string
}

/** A customer's open call for talents. */
export interface TalentRequest {
  id: number
  uid: number
  club_id: number
  service_id: number
  companion_type: number
  talent_gender: number
  quantity: number
  add_price: number
  unit_price: number
  remark: string
  /** 0 open, 1 talents selected, 2 cancelled, 3 expired. */
  status: number
  created_at: string
  expire_at: string
  cs_uid: number
  coupon_id: number
  transfer_from_order_no: string
  need_audio: number
  audio_room_id: number
  /** Talents who took it, with the time they did. */
  takers: Map<number, string>
  /** Talents who don't want to see it again. */
  dismissed_by: Set<number>
}

export interface Notification {
  id: number
  uid: number
  type: string
  title: string
  content: string
  is_read: number
  created_at: string
  jump_type: string
  jump_id: string
  role: string
  extra: Record<string, string>
}
