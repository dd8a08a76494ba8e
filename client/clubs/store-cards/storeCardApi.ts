import { type Paging, toList, toRows } from '@/client/core/api/lists'
import {
  numberOf,
  numbersOf,
  type RawRecord,
  readPositiveInteger,
  textsOf,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export const StoreCardListType = { ALL: 0, UNPURCHASED: 1, PURCHASED: 2 } as const

/** A prepaid card that a club sells. */
export type ClubStoreCardItem = ReturnType<typeof toStoreCard>
const toStoreCard = (record: RawRecord) => ({
  ...textsOf(record, 'name', 'description', 'cover'),
  /** What it costs, what it is worth and what the user has left, in diamonds. */
  ...numbersOf(record, 'id', 'price', 'diamonds', 'balance'),
  discount: numberOf(record.discount),
  /** The user's own copy; 0 while they have none. */
  user_card_id: readPositiveInteger(record.user_card_id) ?? 0,
  min_recharge: readPositiveInteger(record.min_recharge),
})

export type StoreCardLogEntry = ReturnType<typeof toLogEntry>
const toLogEntry = (record: RawRecord) => ({
  ...textsOf(record, 'type_name', 'created_at'),
  ...numbersOf(record, 'id', 'type', 'diamonds', 'balance'),
})

/** The cards that a club sells; `type` is a value of `StoreCardListType`. */
export const getStoreCardList = (
  { club_id, type = StoreCardListType.ALL }: { club_id: number; type?: number },
  options?: RequestOptions,
) =>
  request
    .get('/club/storeCardList', { ...options, params: { club_id, type } })
    .then(toRows(toStoreCard))

export const buyStoreCard = (card_id: number, options?: RequestOptions) =>
  request.post('/club/buyStoreCard', { card_id }, options)

export const rechargeStoreCard = (
  body: { user_card_id: number; diamonds: number },
  options?: RequestOptions,
) => request.post('/club/rechargeStoreCard', body, options)

export const getStoreCardLogs = (
  query: { user_card_id: number } & Paging,
  options?: RequestOptions,
) => request.get('/club/storeCardLogs', { ...options, params: query }).then(toList(toLogEntry))
