import { type RequestOptions, request } from '../http/request'
import type { PayParams } from './currency'
import { normalizeListResult, type Paging, toList } from './listResult'
import { readNumber } from './readers'
import { countKept, countListRecord, countReceived } from './talentLists'
import {
  type CreateRequestResult,
  isTalentGame,
  toCreateRequestResult,
  toGrabRequest,
  toServiceTalent,
  toTalentCategory,
  toTalentListItem,
  toTalentRequest,
  toTalentReview,
  toTalentSkillGame,
  toTeammate,
} from './talentRecords'

export type {
  CreateRequestResult,
  GrabRequest,
  RequestBuyer,
  ServiceTalent,
  TalentCategory,
  TalentGame,
  TalentGameMode,
  TalentListItem,
  TalentRequest,
  TalentReview,
  TalentService,
  TalentSkillGame,
  TalentSkillLevel,
  TalentSkillMode,
  Teammate,
} from './talentRecords'
export { dedupeTeammates, requestIdOf } from './talentRecords'

export interface TalentQuery extends Paging {
  club_id?: number
  category_id?: number
  gender?: number
  status?: number
  price_sort?: string
  good_rate_sort?: string
  keywords?: string
  /** Ids joined by ",". */
  game_category_ids?: string
}

export interface SkillChanges {
  /** The service's id. */
  id: number
  price: number
  /** 1 shown, 2 hidden. */
  is_show: number
  /** 1 accepting orders, 2 not. */
  is_accept: number
  sort: number
}

export interface CreateRequestBody extends PayParams {
  service_id: number
  companion_type: number
  talent_gender: string
  quantity: number
  remark?: string
  /** 1: the customer wants to hear the talents first. */
  need_audio?: number
}

export interface SelectTalentsPayload extends Partial<PayParams> {
  request_id: number
  /** Uids joined by ",". */
  talent_uids: string
  teammate_pairs?: { talent_uid: string; teammate_uid: string }[]
  talent_prices?: { talent_uid: string | number; price: number }[]
  unit_prices?: unknown[]
  coupon_id?: number
}

export interface PlaceOrderBody extends PayParams {
  service_id: number
  quantity: number
  add_price: number
  companion_type: number
  remark?: string
  /** Uids joined by ",". */
  teammate_uids?: string
  coupon_id?: number
}

/** From which side the user's talent orders are listed. */
export const TalentOrderRole = { BUYER: 'buyer', TALENT: 'talent' } as const
export type TalentOrderRole = (typeof TalentOrderRole)[keyof typeof TalentOrderRole]

export const TalentOrderStatus = {
  PENDING_ACCEPT: 0,
  ACCEPTED: 1,
  COMPLETED: 2,
  REFUSED: 3,
  CANCELLED: 4,
} as const
export type TalentOrderStatus = (typeof TalentOrderStatus)[keyof typeof TalentOrderStatus]

export const talentOrderStatusLabels: Record<TalentOrderStatus, string> = {
  [TalentOrderStatus.PENDING_ACCEPT]: '待接单',
  [TalentOrderStatus.ACCEPTED]: '已接单',
  [TalentOrderStatus.COMPLETED]: '已完成',
  [TalentOrderStatus.REFUSED]: '已拒单',
  [TalentOrderStatus.CANCELLED]: '已取消',
}

export interface TalentOrderQuery extends Paging {
  role?: TalentOrderRole
  status?: number
}

interface OrderNo {
  order_no: string
}

export const getTalentList = (query: TalentQuery, options?: RequestOptions) =>
  request.get('/talent/index', { ...options, params: query }).then(countReceived(toTalentListItem))

export const getTalentCategories = ({ club_id }: { club_id: number }, options?: RequestOptions) =>
  request
    .get('/talent/categories', { ...options, params: { club_id } })
    .then((answer) => toList(toTalentCategory)(answer).list)

/** The games that a talent plays; without an id those of the signed-in talent. */
export const getTalentGames = (query: { talent_id?: number }, options?: RequestOptions) =>
  request
    .get('/talent/games', { ...options, params: query })
    .then((answer) => normalizeListResult(answer).list.filter(isTalentGame))

export const getTalentSkills = (options?: RequestOptions) =>
  request
    .get('/talent/skills/list', options)
    .then((answer) => toList(toTalentSkillGame)(answer).list)

export const updateTalentSkills = (body: SkillChanges, options?: RequestOptions) =>
  request.post('/talent/skills/update', body, options)

/** Follows or unfollows: the server turns the state around. It takes the talent's uid here. */
export const toggleTalentFollow = (uid: number, options?: RequestOptions) =>
  request.post('/talent/follow', { talent_id: uid }, options)

/** Publishes a request that the club's talents can take. */
export const createTalentRequest = (
  body: CreateRequestBody,
  options?: RequestOptions,
): Promise<CreateRequestResult> =>
  request.post('/talent/createRequest', body, options).then(toCreateRequestResult)

export const selectRequestTalents = (body: SelectTalentsPayload, options?: RequestOptions) =>
  request.post<{ order_no?: string; pay_price?: number; total_price?: number }>(
    '/talent/selectTalents',
    body,
    options,
  )

const requestAction = (path: string) => (request_id: number, options?: RequestOptions) =>
  request.post(path, { request_id }, options)

export const cancelTalentRequest = requestAction('/talent/cancelRequest')

/** A talent takes an open request and waits to be chosen. */
export const acceptTalentRequest = requestAction('/talent/acceptRequest')
export const cancelRequestAcceptance = requestAction('/talent/cancelAccept')

/** Leaves a request out of the talent's own list from now on. */
export const dismissGrabRequest = requestAction('/talent/dismissGrab')

export const addRequestPrice = (
  body: { request_id: number; add_price: number },
  options?: RequestOptions,
) => request.post('/talent/addPrice', body, options)

/** The open requests that the signed-in talent can take. */
export const getGrabList = (query?: object, options?: RequestOptions) =>
  request.get('/talent/grabList', { ...options, params: query }).then(countKept(toGrabRequest))

export const getTalentRequestDetail = (id: number, options?: RequestOptions) =>
  request.get<Record<string, unknown>>('/talent/requestDetail', { ...options, params: { id } })

/** Answers as the server does: a list, or a record that holds one. */
export const getTalentRequestList = (
  query: { status?: number; role?: 'cs'; club_id?: number } & Paging,
  options?: RequestOptions,
) => request.get('/talent/requestList', { ...options, params: query })

/** The signed-in customer's, or those of the buyer whom customer service looks up. */
export const getUnfinishedTalentRequests = (query?: { uid?: number }, options?: RequestOptions) =>
  request
    .get('/talent/unfinishedRequestList', { ...options, params: query })
    .then(countKept(toTalentRequest))

/** Answers as the server does: a list, or a record that holds one. */
export const getTalentOrderList = (query: TalentOrderQuery, options?: RequestOptions) =>
  request.get('/talent/orderList', {
    ...options,
    params: { page: 1, size: 10, role: TalentOrderRole.BUYER, ...query },
  })

export const acceptTalentOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/talent/acceptOrder', body, options)

export const refuseTalentOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/talent/refuseOrder', body, options)

export const cancelTalentOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/talent/cancelOrder', body, options)

/** Orders a talent directly, without a request. */
export const placeTalentOrder = (body: PlaceOrderBody, options?: RequestOptions) =>
  request.post<{ order_no?: string }>('/talent/placeOrder', body, options)

/** Asks a talent to become a fixed teammate, or confirms what the talent asked. */
export const addTeammate = (talent_id: number, options?: RequestOptions) =>
  request.post('/talent/teammate', { talent_id }, options)

export const removeTeammate = (talent_id: number, options?: RequestOptions) =>
  request.delete('/talent/teammate', { ...options, data: { talent_id } })

export const getMyTeammates = (query: Paging, options?: RequestOptions) =>
  request.get('/talent/teammate', { ...options, params: query }).then(countListRecord(toTeammate))

export const setTeammateCooperation = (
  body: { talent_id: number; is_cooperate: 1 | 2 },
  options?: RequestOptions,
) => request.post('/talent/teammate/cooperate', body, options)

const positiveOrNone = (value: unknown) => {
  const number = readNumber(value) ?? 0
  return number > 0 ? number : undefined
}

export const getTalentTeammates = (
  talent_id: number,
  { page, size, serviceId, isCooperate }: Paging & { serviceId?: number; isCooperate?: number },
  options?: RequestOptions,
) => {
  const service_id = positiveOrNone(serviceId)
  const is_cooperate = positiveOrNone(isCooperate)
  const params = { talent_id, page, size, service_id, is_cooperate }
  return request.get('/talent/teammates', { ...options, params }).then(countListRecord(toTeammate))
}

export const getServiceTalents = (
  service_id: number,
  { page, size, keywords }: Paging & { keywords?: string },
  options?: RequestOptions,
) => {
  const params = { service_id, page, size, keywords: keywords?.trim() || undefined }
  return request
    .get('/talent/listByService', { ...options, params })
    .then((answer) => ({ list: countListRecord(toServiceTalent)(answer).list }))
}

export const getTalentReviews = (query: { talent_id: number } & Paging, options?: RequestOptions) =>
  request
    .get('/talent/reviewList', { ...options, params: query })
    .then(countListRecord(toTalentReview))
