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

export interface RegionRecord {
  id: number
  /** The parent's id; 0 for a province. */
  pid: number
  name: string
  /** 1 province, 2 city, 3 county. */
  level: number
}

export const fetchRegions = async (
  query: { level: number; pid: number },
  options?: RequestOptions,
): Promise<RegionRecord[]> => {
  const answer = await request.get('/index/regions', { ...options, params: query })
  return Array.isArray(answer) ? answer : []
}
