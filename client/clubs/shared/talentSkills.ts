import { toRows } from '@/client/core/api/lists'
import {
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  rowsOf,
} from '@/client/core/api/readers'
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
  companion?: { id?: unknown; name?: unknown; count?: unknown }[]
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

const toPriced = (record: RawRecord): Priced => ({
  ...numbersOf(record, 'id'),
  ...presentTextsOf(record, 'name'),
  ...presentNumbersOf(record, 'price', 'price_type', 'club_service_id'),
  ...presentNumbersOf(record, 'order_count', 'good_rate'),
})

const toService = (record: RawRecord): TalentService => ({
  ...toPriced(record),
  companion: toRows((row) => row)(record.companion),
})

const toSkill = (record: RawRecord): TalentGameSkill => ({
  ...toPriced(record),
  ...presentTextsOf(record, 'skill_level'),
  services: rowsOf(record.services, toService),
})

export const toGameWithSkills = (game: TalentGame): TalentGameWithSkills => ({
  ...game,
  ...presentTextsOf({ ...game }, 'game_icon'),
  list: rowsOf(game.list, toSkill),
})
