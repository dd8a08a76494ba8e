export interface Review {
  id: number
  order_no: string
  /** The customer who wrote it, and the talent it is about. */
  uid: number
  target_id: number
  club_id: number
  service_id: number
  star: number
  content: string
  photos: string[]
  /** 0 and 1 under review, 2 passed, 3 rejected; others see only those that passed. */
  audit_status: number
  audit_error: string
  created_at: string
}

export const initialReviews = () => ({ reviews: [] as Review[] })
