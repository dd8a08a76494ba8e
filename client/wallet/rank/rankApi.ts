import { type RequestOptions, request } from '@/client/core/http/request'
import { type RankPeriod, type RankScope, toRankBoardPage, toRankConfig } from './records'

interface BoardQuery {
  board: string
  period_type: RankPeriod
  /** A period that is over; the current one without it. */
  period_key?: string
}

export const getRankConfig = (scope: RankScope) =>
  request
    .get('/rank/config', {
      params: { scope },
      skipAuth: true,
      silent: true,
      skipErrorToast: true,
      skipApiFailureLog: false,
    })
    .then(toRankConfig)

export const getPlatformRank = (
  { period_key, game_id = 0, ...query }: BoardQuery & { game_id?: number },
  options?: RequestOptions,
) => {
  const filter = { period_key: period_key || undefined, game_id: game_id > 0 ? game_id : undefined }
  return request
    .get('/rank/platform', { ...options, params: { ...query, ...filter } })
    .then(toRankBoardPage)
}

export const getClubRank = (
  { period_key, ...query }: BoardQuery & { club_id: number },
  options?: RequestOptions,
) =>
  request
    .get('/rank/club', { ...options, params: { ...query, period_key: period_key || undefined } })
    .then(toRankBoardPage)

export const setRankMode = (mode: number, options?: RequestOptions) =>
  request.post('/user/setRankMode', { mode }, options)
