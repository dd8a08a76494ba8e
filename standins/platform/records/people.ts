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

/** What only its owner and the server know of a user. */
export interface Account {
  mobile: string
  country_code: string
  password: string
  /** Part of every session token; raising it ends the sessions that are out. */
  session_round: number
  /** 0 automatic, 1 invisible. */
  online_mode: number
  /** 1 once the real name is verified. */
  auth_status: number
  /** Diamonds, charm coins, and the diamonds spent in total. */
  zs: number
  ml: number
  spend_zs: number
  wallet_log: WalletEntry[]
  photos: Photo[]
  bank_cards: BankCard[]
  store_cards: OwnedStoreCard[]
  followed_clubs: Set<number>
  followed_talents: Set<number>
  teammates: Teammate[]
  invited_by: string
  equipped: Equipped
}

export interface WalletEntry {
  code: 'zs' | 'ml'
  /** 1 income, 2 spending. */
  type: number
  amount: number
  balance: number
  action_name: string
  remark: string
  created_at: string
}

export interface Photo {
  id: number
  url: string
  /** 0 waiting, 1 in review, 2 passed, 3 refused. */
  audit_status: number
  audit_error: string
}

export interface BankCard {
  id: number
  real_name: string
  idcard: string
  bank_name: string
  bank_card_no: string
  bank_branch: string
  bank_mobile: string
}

export interface OwnedStoreCard {
  user_card_id: number
  card_id: number
  balance: number
  logs: {
    id: number
    type: number
    type_name: string
    diamonds: number
    balance: number
    created_at: string
  }[]
}

/** One side of a fixed pair of talents; the pair is mutual when the other side has it too. */
export interface Teammate {
  uid: number
  /** 1 when orders may be shared with this teammate, else 2. */
  is_cooperate: number
  created_at: string
}

export interface Equipped {
  skin_id: string
  avatar_frame_id: string
  title_id: string
  chat_bubble_id: string
  entrance_effect_id: string
  nickname_effect_id: string
  vehicle_id: string
}

export interface Talent {
  /** Number of the talent record, which isn't the uid. */
  id: number
  uid: number
  club_id: number
  category_id: number
  order_count: number
  good_rate: number
  skills: TalentSkill[]
}

/** A club's service that a talent offers at a price of their own. */
export interface TalentSkill {
  id: number
  service_id: number
  price: number
  /** 1 yes, 2 no, as is `is_accept`. */
  is_show: number
  is_accept: number
  sort: number
  order_count: number
  good_rate: number
}
