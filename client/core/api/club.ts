import { type RequestOptions, request } from '../http/request'
import { type Paging, rowsIn } from './lists'

/** A club as the server sends it; further fields come with it. */
export interface ClubInfo {
  id: number
  name: string
  custom_id?: string
  logo?: string
  cover?: string
  intro?: string
  /** One text; tags are separated by ",", "，" or "|". */
  tags?: string
  score?: number | string
  follow_count?: number
  review_count?: number
  /** 1: the user follows it. */
  is_follow?: number
  /** 1: the platform's own club. */
  is_official?: number
  /** 1: closed, for the reason in `close_tip`. */
  is_closed?: number
  close_tip?: string
  [field: string]: unknown
}

export interface ClubList {
  list?: ClubInfo[]
  total?: number
}

/** A user's prepaid card of one club. */
export interface StoreCard {
  user_card_id: number
  card_name: string
  card_cover?: string
  balance: number
  /** In per cent; 100 or absent: no discount. */
  discount?: number
  status?: number
  club_name?: string
}

export const getClubList = (
  query: { keywords?: string; category_id?: number } & Paging,
  options?: RequestOptions,
) => request.get<ClubList>('/club/index', { ...options, params: query })

export const getClubDetail = (id: number, options?: RequestOptions) =>
  request.get<ClubInfo>('/club/index', { ...options, params: { id } })

export const getMyStoreCards = (query: { club_id?: number }, options?: RequestOptions) =>
  request
    .get('/club/myStoreCards', { ...options, params: query })
    .then((answer) => ({ list: rowsIn<StoreCard>(answer) }))

/** The tree of what can be ordered: games, their modes, levels and services. */
export const getClubOrderFilters = (club_id: number, options?: RequestOptions) =>
  request.get('/club/orderFilters', { ...options, params: { club_id, level: 5 } })
