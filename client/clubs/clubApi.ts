import type { GroupChat } from '@/client/core/api/groupChat'
import { type ListResult, normalizeListResult, type Paging, rowsIn } from '@/client/core/api/lists'
import { type RequestOptions, request } from '@/client/core/http/request'

type ClubPage = { club_id: number } & Paging

/** Follows or unfollows: the server turns the state around. */
export const toggleClubFollow = (club_id: number, options?: RequestOptions) =>
  request.post('/club/follow', { club_id }, options)

export const getClubGroupChats = (query: ClubPage, options?: RequestOptions) =>
  request
    .get('/club/groupChats', { ...options, params: query })
    .then(normalizeListResult<GroupChat>)

export const applyToClubGroupChat = (
  body: { group_chat_id: number; apply_msg?: string },
  options?: RequestOptions,
) => request.post('/club/groupChats', body, options)

export const getClubPrices = (club_id: number, options?: RequestOptions) =>
  request.get('/club/prices', { ...options, params: { club_id } }).then(rowsIn)

type NoticeQuery = ClubPage & { keywords?: string }

/** A page of notices, or with an `id` that one notice as the server sends it. */
export function getClubNotices(
  query: { club_id: number; id: number },
  options?: RequestOptions,
): Promise<unknown>
export function getClubNotices(
  query: NoticeQuery,
  options?: RequestOptions,
): Promise<ListResult<unknown>>
export async function getClubNotices(
  query: NoticeQuery & { id?: number },
  options?: RequestOptions,
) {
  const answer = await request.get('/club/notices', { ...options, params: query })
  return query.id === undefined ? normalizeListResult(answer) : answer
}

export const getClubReviewList = (query: ClubPage, options?: RequestOptions) =>
  request.get('/club/reviewList', { ...options, params: query }).then(normalizeListResult)
