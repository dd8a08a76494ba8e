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

export const initialTalents = () => ({
  /** By uid. */
  talents: new Map<number, Talent>(),
})

/** Part of an account. */
export const initialFollowedTalents = () => ({ followed_talents: new Set<number>() })
