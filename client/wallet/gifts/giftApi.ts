import type { z } from 'zod'
import { fitting, toCheckedList } from '@/client/core/api/checkedRows'
import type { Paging } from '@/client/core/api/lists'
import { readObject, rowsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'
import { giftCatalogItem, giftCategory, giftRoomLogEntry, giftWallItem } from './records'

const itemsOf =
  <Record extends z.ZodType>(record: Record) =>
  (answer: unknown) =>
    rowsOf(readObject(answer)?.items, fitting(record))

export const getGiftCategories = (options?: RequestOptions) =>
  request.get('/gift/category', options).then(itemsOf(giftCategory))

/** Category 0 holds all gifts. */
export const getGiftCatalog = (query: { category_id: number } & Paging, options?: RequestOptions) =>
  request.get('/gift/catalog', { ...options, params: query }).then(itemsOf(giftCatalogItem))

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

/** The answer isn't checked: by then the gift is paid, and a failure would invite a second one. */
export const sendGift = (gift: GiftSendRequest, options?: RequestOptions) =>
  request.post('/gift/send', gift, options)

export const getGiftRoomLog = (query: { room_id: number }, options?: RequestOptions) =>
  request.get('/gift/roomLog', { ...options, params: query }).then(toCheckedList(giftRoomLogEntry))

/** What somebody was given so far. */
export const getGiftWall = (query: { uid: number }, options?: RequestOptions) =>
  request.get('/gift/wall', { ...options, params: query }).then(itemsOf(giftWallItem))
