import { type RequestOptions, request } from '../http/request'
import { toRows } from './lists'
import { numberOf, type RawRecord, textsOf } from './readers'

export type GameCategory = ReturnType<typeof toGameCategory>
const toGameCategory = (record: RawRecord) => ({
  id: numberOf(record.id),
  ...textsOf(record, 'name', 'icon'),
})

/** The games of the platform, or those that a club offers. */
export const getGameCategories = (query: { club_id?: number }, options?: RequestOptions) =>
  request.get('/home/gameCategory', { ...options, params: query }).then(toRows(toGameCategory))
