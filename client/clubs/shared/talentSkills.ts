import type { TalentGame } from '@/client/core/api/talent'

export interface Priced {
  id: number
  name?: string
  price?: number
  price_type?: number
  club_service_id?: number
  order_count?: number
  good_rate?: number
}

/** One way to play a game with a talent. */
export interface TalentService extends Priced {
  /** With how many companions it can be ordered. */
  companion?: { id?: unknown; name?: string; count?: unknown }[]
}

/** What a talent offers in one game, as the server sends it. */
export interface TalentGameSkill extends Priced {
  skill_level?: string
  services?: TalentService[]
}

export interface TalentGameWithSkills extends Omit<TalentGame, 'list'> {
  game_icon?: string
  list: TalentGameSkill[]
}
