import { type RequestOptions, request } from '../http/request'
import type { GroupChat } from './groupChat'
import { type ListResult, normalizeListResult, type Paging } from './listResult'
import type { CustomerServiceAgent } from './site'

export const ClubRole = { SUPER_ADMIN: 1, ADMIN: 2, MEMBER: 3, CUSTOMER_SERVICE: 4 } as const

export const StoreCardListType = { ALL: 0, UNPURCHASED: 1, PURCHASED: 2 } as const

/** A club as the server sends it; further fields come with it. */
export interface ClubInfo {
  id: number
  name: string
  custom_id?: string
  logo?: string
  cover?: string
  intro?: string
  /** One text; tags are separated by ",", "，" or "|". */
  tags?: string
  score?: number | string
  follow_count?: number
  review_count?: number
  /** 1: the user follows it. */
  is_follow?: number
  /** 1: the platform's own club. */
  is_official?: number
  /** 1: closed, for the reason in `close_tip`. */
  is_closed?: number
  close_tip?: string
  [field: string]: unknown
}

export interface ClubList {
  list?: ClubInfo[]
  total?: number
}

export interface ClubAdminRoleInfo {
  role?: number
  permissions?: { manage_channel?: unknown; manage_role?: unknown; cs_order?: unknown }
}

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

type ClubPage = { club_id: number } & Paging

const listOf = (answer: unknown) => normalizeListResult(answer).list

export const getClubList = (
  query: { keywords?: string; category_id?: number } & Paging,
  options?: RequestOptions,
) => request.get<ClubList>('/club/index', { ...options, params: query })

export const getClubDetail = (id: number, options?: RequestOptions) =>
  request.get<ClubInfo>('/club/index', { ...options, params: { id } })

export const getRecommendedClubs = (options?: RequestOptions) =>
  request.get<ClubList>('/club/recommend', options)

export const getFollowedClubs = (query: Paging = {}, options?: RequestOptions) =>
  request.get<ClubList>('/club/follow', { ...options, params: { page: 1, size: 100, ...query } })

/** Follows or unfollows: the server turns the state around. */
export const toggleClubFollow = (club_id: number, options?: RequestOptions) =>
  request.post('/club/follow', { club_id }, options)

export const getClubCustomerServiceList = (club_id: number, options?: RequestOptions) =>
  request.get<CustomerServiceAgent[]>('/club/customerServiceList', {
    ...options,
    params: { club_id },
  })

/** The groups of a club's channels, as the server sends them. */
export const getClubChannels = (club_id: number, options?: RequestOptions) =>
  request.get('/club/channels', { ...options, params: { club_id } })

export const getMyClubRole = (club_id: number, options?: RequestOptions) =>
  request.get<ClubAdminRoleInfo>('/club/admin/myRole', { ...options, params: { club_id } })

export const createClubChannelGroup = (body: object, options?: RequestOptions) =>
  request.post('/club/admin/channelGroup', body, options)

export const updateClubChannelGroup = (body: object, options?: RequestOptions) =>
  request.put('/club/admin/channelGroup', body, options)

export const deleteClubChannelGroup = (body: object, options?: RequestOptions) =>
  request.delete('/club/admin/channelGroup', { ...options, data: body })

export const createClubChannel = (body: object, options?: RequestOptions) =>
  request.post('/club/admin/channel', body, options)

export const updateClubChannel = (body: object, options?: RequestOptions) =>
  request.put('/club/admin/channel', body, options)

export const deleteClubChannel = (body: object, options?: RequestOptions) =>
  request.delete('/club/admin/channel', { ...options, data: body })

/** `role` 0 takes the member's role away. */
export const setClubMemberRole = (
  body: { club_id: number; target_uid: number; role: number; remark?: string },
  options?: RequestOptions,
) => request.post('/club/admin/setRole', body, options)

export const getClubGroupChats = (query: ClubPage, options?: RequestOptions) =>
  request
    .get('/club/groupChats', { ...options, params: query })
    .then(normalizeListResult<GroupChat>)

/** The group chats that the user is a member of. */
export const getUserGroupChats = (query: { club_id?: number } & Paging, options?: RequestOptions) =>
  request
    .get('/club/userGroupChats', { ...options, params: query })
    .then(normalizeListResult<GroupChat>)

export const applyToClubGroupChat = (
  body: { group_chat_id: number; apply_msg?: string },
  options?: RequestOptions,
) => request.post('/club/groupChats', body, options)

export const getMyStoreCards = async (query: { club_id?: number }, options?: RequestOptions) => {
  const answer = await request.get('/club/myStoreCards', { ...options, params: query })
  return { list: normalizeListResult<StoreCard>(answer).list }
}

/** The cards that a club sells; `type` is a value of `StoreCardListType`. */
export const getStoreCardList = (
  { club_id, type = StoreCardListType.ALL }: { club_id: number; type?: number },
  options?: RequestOptions,
) => request.get('/club/storeCardList', { ...options, params: { club_id, type } }).then(listOf)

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

export const getClubPrices = (club_id: number, options?: RequestOptions) =>
  request.get('/club/prices', { ...options, params: { club_id } }).then(listOf)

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

/** The tree of what can be ordered: games, their modes, levels and services. */
export const getClubOrderFilters = (club_id: number, options?: RequestOptions) =>
  request.get('/club/orderFilters', { ...options, params: { club_id, level: 5 } })

export const getClubOrderNotice = (club_id: number, options?: RequestOptions) =>
  request.get<{ order_notice?: string }>('/club/orderNotice', { ...options, params: { club_id } })

/** Where a club's talents hear of new requests. */
export const getAcceptOrderRoom = (club_id: number, options?: RequestOptions) =>
  request.get<{ im_group_id?: string }>('/club/acceptOrderRoom', {
    ...options,
    params: { club_id },
  })

export const getClubReviewList = (query: ClubPage, options?: RequestOptions) =>
  request.get('/club/reviewList', { ...options, params: query }).then(normalizeListResult)
