import { fitting, toCheckedList } from '@/client/core/api/checkedRows'
import { type Paging, toRows } from '@/client/core/api/lists'
import {
  numberOf,
  numbersOf,
  presentFlagsOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  readObject,
  textsOf,
} from '@/client/core/api/readers'
import { talentNickname } from '@/client/core/api/talent'
import { type RequestOptions, request } from '@/client/core/http/request'
import { OrderStatus, TalentRequestStatus } from '@/client/ordering/domain/orderStatus'
import { parseNonNegativeNumber } from '@/client/ordering/domain/quantities'
import { toCreateRequestResult } from '@/client/ordering/orderingApi'
import { type CsBuyer, csBuyer, csOrder, csRequest } from './csOrderRecords'

/** `OrderStatus` as customer service sees it. */
export const CsOrderStatus = {
  PENDING_ACCEPT: OrderStatus.PAID,
  IN_SERVICE: OrderStatus.IN_PROGRESS,
  SUCCESS: OrderStatus.COMPLETED,
  CANCELED: OrderStatus.CANCELLED,
  REFUNDED: OrderStatus.REFUNDED,
  PENDING_CONFIRM: OrderStatus.PENDING_CONFIRM,
  TRANSFERRED: 7,
} as const

export const CsRequestStatus = {
  PENDING_ACCEPT: TalentRequestStatus.PENDING,
  TALENT_SELECTED: TalentRequestStatus.SELECTED,
  CANCELED: TalentRequestStatus.CANCELLED,
  EXPIRED: TalentRequestStatus.EXPIRED,
} as const

interface CsListQuery extends Paging {
  club_id?: number
  keyword?: string
}

export interface TalentPrice {
  talent_uid: number | string
  price: number
}

export interface TalentUnitPrice {
  talent_uid: number | string
  unit_price: number
}

export interface PlaceCsOrderBody {
  /** The buyer. */
  uid: number
  talent_uids: string[]
  service_id: number
  quantity: number
  companion_type: number
  unit_price?: number
  unit_prices?: TalentUnitPrice[]
  remark?: string
  /** The room in which the order is placed. */
  room_id?: number
}

export interface CreateCsRequestBody {
  /** The buyer. */
  uid: number
  service_id: number
  companion_type: number
  quantity: number
  talent_gender: number | string
  unit_price?: number
  coupon_id?: number
  remark?: string
}

export interface SelectCsTalentsBody {
  request_id: number
  /** Uids joined by ",". */
  talent_uids: string
  teammate_pairs?: { talent_uid: string; teammate_uid: string }[]
  talent_prices?: TalentPrice[]
  unit_prices?: TalentUnitPrice[]
}

/** Without talents the order becomes a request again, which any talent can take. */
export interface TransferCsOrderBody {
  order_no: string
  talent_uids?: string[]
  talent_prices?: TalentPrice[]
  remark?: string
}

interface OrderNo {
  order_no: string
}

const toOrderNo = (answer: unknown) => presentTextsOf(answer, 'order_no')

const firstPage = { page: 1, size: 20 }

export const getCsOrderList = (query: CsListQuery, options?: RequestOptions) =>
  request
    .get('/talent/csOrderList', { ...options, params: { ...firstPage, ...query } })
    .then(toCheckedList(csOrder))

export const getCsRequestList = (query: CsListQuery, options?: RequestOptions) =>
  request
    .get('/talent/csRequestList', { ...options, params: { ...firstPage, ...query } })
    .then(toCheckedList(csRequest))

export async function searchCsBuyers(
  query: { club_id: number; keyword: string },
  options?: RequestOptions,
): Promise<CsBuyer[]> {
  const answer = await request.get('/talent/csSearchBuyer', { ...options, params: query })
  return toRows(fitting(csBuyer))(answer).filter((buyer): buyer is CsBuyer => (buyer.uid ?? 0) > 0)
}

/** The order waits until the buyer confirms it by `confirmCsOrder`. */
export const placeCsOrder = (body: PlaceCsOrderBody, options?: RequestOptions) =>
  request.post('/talent/csPlaceOrder', body, options).then(toOrderNo)

export const placeCsOrderWithCoupon = (
  body: PlaceCsOrderBody & { coupon_id: number },
  options?: RequestOptions,
) => request.post('/talent/csPlaceOrderByCoupon', body, options).then(toOrderNo)

export const createCsRequest = (body: CreateCsRequestBody, options?: RequestOptions) =>
  request.post('/talent/csCreateRequest', body, options).then(toCreateRequestResult)

export const selectCsRequestTalents = (body: SelectCsTalentsBody, options?: RequestOptions) =>
  request.post('/talent/csSelectTalents', body, options).then(toOrderNo)

/** The new request, or the new order of the chosen talents. */
export type CsTransferResult = ReturnType<typeof toCsTransferResult>
const toCsTransferResult = (answer: unknown) => ({
  ...presentTextsOf(answer, 'mode', 'order_no'),
  ...presentNumbersOf(answer, 'request_id'),
})

export const transferCsOrder = (body: TransferCsOrderBody, options?: RequestOptions) =>
  request.post('/talent/csTransferOrder', body, options).then(toCsTransferResult)

/** Renews for the buyer, who then pays by `confirmOrderRenewal`. */
export const renewCsOrder = (body: OrderNo & { quantity: number }, options?: RequestOptions) =>
  request.post('/talent/csRenewOrder', body, options).then((answer) => ({
    ...presentNumbersOf(answer, 'quantity'),
    ...presentTextsOf(answer, 'unit'),
  }))

export const endCsOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/talent/csEndOrder', body, options)

export const cancelCsOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/talent/csCancelOrder', body, options).then((answer) => ({
    ...presentFlagsOf(answer, 'refunded'),
    ...presentNumbersOf(answer, 'pay_price'),
  }))

/** `status` is "processed" when the request had been handled before. */
export const cancelCsRequest = (body: { request_id: number }, options?: RequestOptions) =>
  request.post('/talent/csCancelRequest', body, options).then((answer) => ({
    ...presentTextsOf(answer, 'status'),
    ...presentFlagsOf(answer, 'transfer_reverted'),
  }))

export type ServiceTalent = NonNullable<ReturnType<typeof toServiceTalent>>
/** A talent who offers a certain service. */
export function toServiceTalent(record: RawRecord) {
  const uid = numberOf(record.uid)
  if (uid <= 0) return
  const price = parseNonNegativeNumber(record.price)
  return {
    uid,
    nickname: talentNickname(record, uid),
    ...numbersOf(record, 'talent_id', 'gender', 'order_count', 'good_rate', 'online_status'),
    ...textsOf(record, 'im_user_id', 'avatar'),
    ...(price !== null && { price }),
  }
}

/** They come in a record; a bare list is no answer. */
export const getServiceTalents = (
  service_id: number,
  { page, size, keywords }: Paging & { keywords?: string },
  options?: RequestOptions,
) => {
  const params = { service_id, page, size, keywords: keywords?.trim() || undefined }
  return request
    .get('/talent/listByService', { ...options, params })
    .then((answer) => ({ list: toRows(toServiceTalent)(readObject(answer)) }))
}
