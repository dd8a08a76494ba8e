import { numbersOf, type RawRecord, rowsOf, textsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

/** Hobby and region ids are comma lists; an empty `audio_url` removes the voice line. */
export interface UserInfoChanges {
  nickname?: string
  signature?: string
  birthday?: string
  school?: string
  emotion_status?: number
  gender?: number
  avatar?: string
  hobbies?: string
  hometown_code?: string
  audio_url?: string
}

export const updateUserInfo = (body: UserInfoChanges, options?: RequestOptions) =>
  request.post('/user/updateInfo', body, options)

export const parseHobbyIds = (text: string | null | undefined): number[] =>
  (text ?? '')
    .split(',')
    .map((piece) => Number.parseInt(piece.trim(), 10))
    .filter((id) => id > 0)

export const joinHobbyIds = (ids: readonly number[]): string => ids.join(',')

export type RegionRecord = ReturnType<typeof toRegion>
const toRegion = (record: RawRecord) => ({
  /** `pid` is the parent's, 0 for a province; `level` 1 province, 2 city, 3 county. */
  ...numbersOf(record, 'id', 'pid', 'level'),
  ...textsOf(record, 'name'),
})

export const fetchRegions = (
  query: { level: number; pid: number },
  options?: RequestOptions,
): Promise<RegionRecord[]> =>
  request
    .get('/index/regions', { ...options, params: query })
    .then((answer) => rowsOf(answer, toRegion))
