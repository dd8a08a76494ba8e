import { toRows } from '@/client/core/api/lists'
import { numberOf, type RawRecord, textsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export type GameCategory = ReturnType<typeof toGameCategory>
const toGameCategory = (record: RawRecord) => ({
  id: numberOf(record.id),
  ...textsOf(record, 'name', 'icon'),
})

/** The games of the platform, or those that a club offers. */
export const getGameCategories = (query: { club_id?: number }, options?: RequestOptions) =>
  request.get('/home/gameCategory', { ...options, params: query }).then(toRows(toGameCategory))
