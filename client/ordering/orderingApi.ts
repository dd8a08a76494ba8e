import type { PayParams } from '@/client/core/api/currency'
import {
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  readObject,
  textsOf,
} from '@/client/core/api/readers'
import { requestIdOf } from '@/client/core/api/talentRequest'
import { type RequestOptions, request } from '@/client/core/http/request'

interface CreateRequestBody extends Partial<PayParams> {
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
  unit_prices?: { talent_uid: string | number; unit_price: number }[]
  coupon_id?: number
}

export type CreateRequestResult = ReturnType<typeof toCreateRequestResult>
export const toCreateRequestResult = (answer: unknown) => ({
  request_id: requestIdOf(readObject(answer) ?? {}),
  ...textsOf(answer, 'expire_at'),
  ...numbersOf(answer, 'need_audio', 'audio_room_id'),
})

/** Publishes a request that the club's talents can take. */
export const createTalentRequest = (body: CreateRequestBody, options?: RequestOptions) =>
  request.post('/talent/createRequest', body, options).then(toCreateRequestResult)

export const selectRequestTalents = (body: SelectTalentsPayload, options?: RequestOptions) =>
  request.post('/talent/selectTalents', body, options).then((answer) => ({
    ...presentTextsOf(answer, 'order_no'),
    ...presentNumbersOf(answer, 'pay_price', 'total_price'),
  }))

export const addRequestPrice = (
  body: { request_id: number; add_price: number },
  options?: RequestOptions,
) => request.post('/talent/addPrice', body, options)

export const cancelTalentRequest = (request_id: number, options?: RequestOptions) =>
  request.post('/talent/cancelRequest', { request_id }, options)

/** The buyer confirms and pays what customer service has placed. */
export const confirmCsOrder = (
  body: { order_no: string; coupon_id?: number } & PayParams,
  options?: RequestOptions,
) => request.post('/talent/confirmOrder', body, options)

/** What a club wants its customers to read before they order. */
export const getClubOrderNotice = (club_id: number, options?: RequestOptions) =>
  request
    .get('/club/orderNotice', { ...options, params: { club_id } })
    .then((answer) => presentTextsOf(answer, 'order_notice'))
