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
  channel_groups: ChannelGroup[]
  notices: Notice[]
  store_cards: StoreCard[]
  group_chats: GroupChat[]
  /** Messaging group into which the club's open requests are announced. */
  hall_group_id: string
}

export interface ClubStaff {
  uid: number
  /** 1 super admin, 2 admin, 4 customer service; everybody else is a member (3). */
  role: number
  work_no: string
}

export interface ChannelGroup {
  id: number
  name: string
  sort: number
  channels: Channel[]
}

export interface Channel {
  id: number
  name: string
  /** 1 reception (text), 2 voice. */
  type: number
  is_private: number
  is_default: number
  max_count: number
  sort: number
  room_id: number
}

export interface Notice {
  id: number
  title: string
  cover: string
  content: string
  link: string
  created_at: string
}

export interface StoreCard {
  id: number
  name: string
  description: string
  cover: string
  price: number
  /** Face value. */
  diamonds: number
  /** Per cent of the list price that an order costs with this card. */
  discount: number
  min_recharge: number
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

/** What a club sells: a game, a mode of it, a level of the mode, and what the talent does there. */
export interface Service {
  id: number
  club_id: number
  game_id: number
  game_name: string
  game_icon: string
  mode_id: number
  mode_name: string
  level_id: number
  level_name: string
  name: string
  price: number
  /** 1 a round, 2 an hour. */
  price_type: number
}

export interface Game {
  id: number
  name: string
  icon: string
}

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
