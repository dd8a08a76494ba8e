import { normalizeListResult, type Paging, rowsIn } from '@/client/core/api/lists'
import { type RequestOptions, request } from '@/client/core/http/request'

export const StoreCardListType = { ALL: 0, UNPURCHASED: 1, PURCHASED: 2 } as const

/** The cards that a club sells; `type` is a value of `StoreCardListType`. */
export const getStoreCardList = (
  { club_id, type = StoreCardListType.ALL }: { club_id: number; type?: number },
  options?: RequestOptions,
) => request.get('/club/storeCardList', { ...options, params: { club_id, type } }).then(rowsIn)

export const buyStoreCard = (card_id: number, options?: RequestOptions) =>
  request.post('/club/buyStoreCard', { card_id }, options)

export const rechargeStoreCard = (
  body: { user_card_id: number; diamonds: number },
  options?: RequestOptions,
) => request.post('/club/rechargeStoreCard', body, options)

export const getStoreCardLogs = (
  query: { user_card_id: number } & Paging,
  options?: RequestOptions,
) => request.get('/club/storeCardLogs', { ...options, params: query }).then(normalizeListResult)
