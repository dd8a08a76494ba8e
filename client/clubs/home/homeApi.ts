import { toRows } from '@/client/core/api/lists'
import { numberOf, type RawRecord, textsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export type HomeBanner = ReturnType<typeof toBanner>
const toBanner = (record: RawRecord) =>
  textsOf(record, 'cover', 'title', 'jump_url', 'jump_type_v2')

export const getHomeBanners = (options?: RequestOptions) =>
  request
    .get('/home/banner', { ...options, params: { ...options?.params, client: 'pc' } })
    .then(toRows(toBanner))

export type KingkongEntry = ReturnType<typeof toKingkongEntry>
const toKingkongEntry = (record: RawRecord) => ({
  id: numberOf(record.id),
  ...textsOf(record, 'name', 'image', 'jump_url', 'jump_type'),
})

/** The shortcuts below the banners. */
export const getKingkongEntries = (options?: RequestOptions) =>
  request.get('/home/kingkong', options).then(toRows(toKingkongEntry))
