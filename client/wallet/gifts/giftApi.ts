import { checkAnswer } from '@/client/core/api/checkAnswer'
import type { Paging } from '@/client/core/api/lists'
import { type RequestOptions, request } from '@/client/core/http/request'
import { giftCatalogList, giftCategoryList, giftRoomLog, giftWall } from './records'

export const getGiftCategories = (options?: RequestOptions) =>
  request
    .get('/gift/category', options)
    .then((answer) => checkAnswer(giftCategoryList, answer).items)

/** Category 0 holds all gifts. */
export const getGiftCatalog = (query: { category_id: number } & Paging, options?: RequestOptions) =>
  request
    .get('/gift/catalog', { ...options, params: query })
    .then((answer) => checkAnswer(giftCatalogList, answer).items)

export interface GiftSendRequest {
  gift_catalog_id: number
  quantity: number
  /** 3: diamonds. */
  pay_type: 3
  receiver_uid?: number
  room_id?: number
  /** The server takes a repeated delivery of one send for the same gift. */
  idempotency_key: string
}

export interface GiftSendResult {
  order_no?: string
  gift_catalog_id?: number
  quantity?: number
  remain_quantity?: number
  purchased_quantity?: number
  auto_purchased?: boolean
  room_broadcast?: boolean
}

/** The answer isn't checked: by then the gift is paid, and a failure would invite a second one. */
export const sendGift = (gift: GiftSendRequest, options?: RequestOptions) =>
  request.post<GiftSendResult>('/gift/send', gift, options)

export const getGiftRoomLog = (query: { room_id: number }, options?: RequestOptions) =>
  request.get('/gift/roomLog', { ...options, params: query }).then((answer) => {
    const { list, total = list.length } = checkAnswer(giftRoomLog, answer)
    return { total, list }
  })

/** What somebody was given so far. */
export const getGiftWall = (query: { uid: number }, options?: RequestOptions) =>
  request
    .get('/gift/wall', { ...options, params: query })
    .then((answer) => checkAnswer(giftWall, answer).items)
