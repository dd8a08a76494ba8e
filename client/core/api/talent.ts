import { isRecord } from '../../../shared/utils/isRecord'
import { type RequestOptions, request } from '../http/request'
import { normalizeListResult } from './listResult'
import { readText } from './readers'

export interface TalentGameMode {
  mode_id: number
  level_weight?: number
  club_service_ids?: number[]
}

export interface TalentGame {
  game_id: number
  game_name: string
  list: TalentGameMode[]
}

/** The games that a talent plays; without an id those of the signed-in talent. */
export const getTalentGames = (query: { talent_id?: number }, options?: RequestOptions) =>
  request
    .get('/talent/games', { ...options, params: query })
    .then((answer) => normalizeListResult(answer).list.filter(isTalentGame))

export interface TalentOrderQuery {
  role?: 'buyer' | 'talent'
  status?: number
  page?: number
  size?: number
}

/** Answers as the server does: a list, or a record that holds one. */
export const getTalentOrderList = (query: TalentOrderQuery, options?: RequestOptions) =>
  request.get('/talent/orderList', {
    ...options,
    params: { page: 1, size: 10, role: 'buyer', ...query },
  })

const isTalentGame = (game: unknown): game is TalentGame =>
  isRecord(game) && readText(game.game_name) !== undefined && Array.isArray(game.list)
