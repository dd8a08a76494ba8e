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
  created_at: string
}

export const initialReviews = () => ({ reviews: [] as Review[] })
