import { toClubList } from '@/client/core/api/club'
import type { Paging } from '@/client/core/api/lists'
import { type RequestOptions, request } from '@/client/core/http/request'

export const getRecommendedClubs = (options?: RequestOptions) =>
  request.get('/club/recommend', options).then(toClubList)

export const getFollowedClubs = (query: Paging = {}, options?: RequestOptions) =>
  request
    .get('/club/follow', { ...options, params: { page: 1, size: 100, ...query } })
    .then(toClubList)
