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
  /** A voucher of customer service, which pays for all of it. */
  coupon_id: number
  /** The order for which other talents are sought, and what it has cost. */
  transfer_from_order_no: string
  paid_total_price: number
  need_audio: number
  audio_room_id: number
  /** Talents who took it, with the time they did. */
  takers: Map<number, string>
  /** Talents who don't want to see it again. */
  dismissed_by: Set<number>
}

export const initialRequests = () => ({
  requests: new Map<number, TalentRequest>(),
  /** How long a request stays open. */
  requestSeconds: 20 * 60,
  /** After that the server waits for the client to cancel it. */
  requestGraceMs: 30_000,
})
