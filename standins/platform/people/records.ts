import type { Account } from '../world'

export interface User {
  uid: number
  /** "t_" and the uid. */
  im_user_id: string
  custom_id: string
  nickname: string
  avatar: string
  cover: string
  /** 1 male, 2 female. */
  gender: number
  birthday: string
  signature: string
  school: string
  /** 0 unset, 1 single, 2 dating. */
  emotion_status: number
  /** Ids joined by ",", as are the regions of the hometown. */
  hobbies: string
  hometown_code: string
  audio_url: string
  /** 0 offline, 1 online, 2 in a game. */
  online_status: number
  follow_count: number
  fans_count: number
  level: number
  vip_id: number
  is_dev: boolean
  /** The club whose talent or staff this user is; 0 for none. */
  club_id: number
  rank_title: RankTitle | null
}

export interface RankTitle {
  title_key: string
  name: string
  icon: string
  board: string
  rank_no: number
}

interface Photo {
  id: number
  url: string
  /** 0 waiting, 1 in review, 2 passed, 3 refused. */
  audit_status: number
  audit_error: string
}

export const initialPeople = () => ({
  users: new Map<number, User>(),
  accounts: new Map<number, Account>(),
})

/** Part of an account. */
export const initialProfile = () => ({
  /** 0 automatic, 1 invisible. */
  online_mode: 0,
  /** 1 once the real name is verified. */
  auth_status: 0,
  photos: [] as Photo[],
  /** Of the voice line, as for photos. */
  audio_audit_status: 2,
  audio_audit_error: '',
  invited_by: '',
})
