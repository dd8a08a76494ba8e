import { type RequestOptions, request } from '../http/request'
import { type Paging, toList } from './lists'
import { toNeededRecord } from './neededRecord'
import { numberOf, numbersOf, type RawRecord, readNumber, readObject, textsOf } from './readers'

/** A present `request_id` holds, even when it is 0. */
export function requestIdOf(record: { request_id?: unknown; id?: unknown }): number {
  return Math.max(0, numberOf(record.request_id ?? record.id))
}

export type RequestBuyer = ReturnType<typeof toRequestBuyer>
const toRequestBuyer = (record: RawRecord) => ({
  ...numbersOf(record, 'uid'),
  ...textsOf(record, 'custom_id', 'nickname', 'avatar'),
})

export type TalentRequest = NonNullable<ReturnType<typeof toTalentRequest>>
/** A request that is still open, as its customer and customer service see it. */
export function toTalentRequest(record: RawRecord) {
  const id = numberOf(record.id ?? record.request_id)
  if (id <= 0) return
  return {
    id,
    ...numbersOf(record, 'uid', 'club_id', 'game_id', 'level_id', 'service_id', 'club_service_id'),
    ...numbersOf(record, 'talent_gender', 'add_price', 'total_price', 'status', 'cs_uid'),
    ...numbersOf(record, 'unit_price', 'coupon_id', 'need_audio', 'audio_room_id'),
    ...textsOf(record, 'game_name', 'service_name', 'remark', 'status_name', 'expire_at'),
    ...textsOf(record, 'cs_nickname', 'transfer_from_order_no', 'created_at', 'updated_at'),
    companion_type: numberOf(record.companion_type, 1),
    companion_count: numberOf(record.companion_count, 1),
    quantity: numberOf(record.quantity, 1),
    /** Those who took the request, as the server sends them. */
    talents: Array.isArray(record.talents) ? (record.talents as unknown[]) : [],
    buyer: toRequestBuyer(readObject(record.buyer) ?? {}),
  }
}

/** A request as the server sends it, for whoever shows it; what decides about it is read here. */
export interface TalentRequestDetail extends RawRecord {
  status?: number
  add_price?: number
}
const toRequestDetail = (record: RawRecord): TalentRequestDetail => ({
  ...record,
  status: readNumber(record.status),
  add_price: readNumber(record.add_price),
})

export const getTalentRequestDetail = (id: number, options?: RequestOptions) =>
  request
    .get('/talent/requestDetail', { ...options, params: { id } })
    .then(toNeededRecord(toRequestDetail, '需求信息加载失败，请稍后重试'))

/** Answers as the server does: a list, or a record that holds one. */
export const getTalentRequestList = (
  query: { status?: number; role?: 'cs'; club_id?: number } & Paging,
  options?: RequestOptions,
) => request.get('/talent/requestList', { ...options, params: query })

/** The signed-in customer's, or those of the buyer whom customer service looks up. */
export const getUnfinishedTalentRequests = (query?: { uid?: number }, options?: RequestOptions) =>
  request
    .get('/talent/unfinishedRequestList', { ...options, params: query })
    .then(toList(toTalentRequest, 'kept'))
