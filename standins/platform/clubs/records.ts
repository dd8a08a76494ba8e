export interface Club {
  id: number
  custom_id: string
  name: string
  logo: string
  cover: string
  intro: string
  /** Joined by ",". */
  tags: string
  score: number
  is_official: number
  is_closed: number
  /** Why it is closed. */
  close_tip: string
  follow_count: number
  review_count: number
  order_notice: string
  recommended: boolean
  /** Ids of the games that the club plays. */
  games: number[]
  staff: ClubStaff[]
}

interface ClubStaff {
  uid: number
  /** 1 super admin, 2 admin, 4 customer service; everybody else is a member (3). */
  role: number
  work_no: string
}

export const initialClubs = () => ({ clubs: new Map<number, Club>() })

/** Part of an account. */
export const initialFollowedClubs = () => ({ followed_clubs: new Set<number>() })
