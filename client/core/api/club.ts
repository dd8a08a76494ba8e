import { type RequestOptions, request } from '../http/request'
import { type Paging, toRows } from './lists'
import {
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  textsOf,
  toRecord,
} from './readers'

export type ClubInfo = ReturnType<typeof toClub>
const toClub = (record: RawRecord) => ({
  ...numbersOf(record, 'id'),
  ...textsOf(record, 'name'),
  /** 1: the user follows it; it is the platform's own; it is closed, for the reason in `close_tip`. */
  ...presentNumbersOf(record, 'is_follow', 'is_official', 'is_closed'),
  ...presentNumbersOf(record, 'follow_count', 'review_count'),
  /** The tags are one text, separated by ",", "，" or "|". */
  ...presentTextsOf(record, 'custom_id', 'logo', 'cover', 'intro', 'tags', 'score', 'close_tip'),
})

/** A user's prepaid card of one club. The discount is in per cent; 100 or absent: none. */
export type StoreCard = ReturnType<typeof toStoreCard>
const toStoreCard = (record: RawRecord) => ({
  ...numbersOf(record, 'user_card_id', 'balance'),
  ...textsOf(record, 'card_name'),
  ...presentNumbersOf(record, 'discount', 'status'),
  ...presentTextsOf(record, 'card_cover', 'club_name'),
})

/** Without a `total` only a page that comes short tells the end. */
export type ClubList = ReturnType<typeof toClubList>
export const toClubList = (answer: unknown) => ({
  list: toRows(toClub)(answer),
  ...presentNumbersOf(answer, 'total'),
})

export const getClubList = (
  query: { keywords?: string; category_id?: number } & Paging,
  options?: RequestOptions,
) => request.get('/club/index', { ...options, params: query }).then(toClubList)

export const getClubDetail = (id: number, options?: RequestOptions) =>
  request.get('/club/index', { ...options, params: { id } }).then(toRecord(toClub))

export const getMyStoreCards = (query: { club_id?: number }, options?: RequestOptions) =>
  request
    .get('/club/myStoreCards', { ...options, params: query })
    .then((answer) => ({ list: toRows(toStoreCard)(answer) }))

/** The tree of what can be ordered: games, their modes, levels and services. */
export const getClubOrderFilters = (club_id: number, options?: RequestOptions) =>
  request.get('/club/orderFilters', { ...options, params: { club_id, level: 5 } })
