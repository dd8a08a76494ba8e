import { type RequestOptions, request } from '../http/request'
import { normalizeListResult } from './listResult'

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

export const getMyStoreCards = async (query: { club_id?: number }, options?: RequestOptions) => {
  const answer = await request.get('/club/myStoreCards', { ...options, params: query })
  return { list: normalizeListResult<StoreCard>(answer).list }
}
