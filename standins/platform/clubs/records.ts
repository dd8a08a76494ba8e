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
  follow_count: number
  review_count: number
  order_notice: string
  recommended: boolean
  /** Ids of the games that the club plays. */
  games: number[]
  staff: ClubStaff[]
  notices: Notice[]
  group_chats: GroupChat[]
}

interface ClubStaff {
  uid: number
  /** 1 super admin, 2 admin, 4 customer service; everybody else is a member (3). */
  role: number
  work_no: string
}

interface Notice {
  id: number
  title: string
  cover: string
  content: string
  link: string
  created_at: string
}

export interface GroupChat {
  id: number
  im_group_id: string
  /** 0 active, 1 still listed. */
  status: number
  name: string
  avatar: string
  intro: string
  max_member: number
}

export const initialClubs = () => ({ clubs: new Map<number, Club>() })

/** Part of an account. */
export const initialFollowedClubs = () => ({ followed_clubs: new Set<number>() })
