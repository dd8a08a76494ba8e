import { type RequestOptions, request } from '../http/request'
import type { PayParams } from './currency'
import { type Paging, toList } from './lists'
import { toNeededRecord } from './neededRecord'
import { presentNumbersOf, presentTextsOf, type RawRecord, readNumber, readObject } from './readers'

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

/** The calls by which a placed order goes on or ends, for `onFailedChange`. */
export const orderSteps = [
  '/talent/acceptOrder',
  '/talent/refuseOrder',
  '/talent/cancelOrder',
  '/talent/endService',
  '/talent/confirmOrder',
  '/talent/renewOrder',
  '/talent/confirmRenewOrder',
  '/talent/createNegotiation',
  '/talent/acceptNegotiation',
  '/talent/rejectNegotiation',
]

interface OrderNo {
  order_no: string
}

/** An order as the server sends it, for whoever shows it; what decides about it is read here. */
export interface Order extends RawRecord {
  order_type?: number
  status?: number
  /** null when none waits to be paid; absent when the server says nothing of it. */
  pending_renewal?: RawRecord | null
}
const toOrder = (record: RawRecord): Order => ({
  ...record,
  order_type: readNumber(record.order_type),
  status: readNumber(record.status),
  pending_renewal:
    record.pending_renewal === undefined ? undefined : (readObject(record.pending_renewal) ?? null),
})

export const getTalentOrderList = (
  query: { role?: TalentOrderRole; status?: number } & Paging,
  options?: RequestOptions,
) =>
  request
    .get('/talent/orderList', {
      ...options,
      params: { page: 1, size: 10, role: TalentOrderRole.BUYER, ...query },
    })
    .then(toList(toOrder))

export const getOrderDetail = (orderNo: string, options?: RequestOptions) =>
  request
    .get('/user/orderDetail', { ...options, params: { order_no: orderNo.trim() } })
    .then(toNeededRecord(toOrder, '订单信息加载失败，请稍后重试'))

export const acceptTalentOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/talent/acceptOrder', body, options)

export const refuseTalentOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/talent/refuseOrder', body, options)

export const cancelTalentOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/talent/cancelOrder', body, options)

/** The service ends when every side has said so. */
export const endOrderService = (
  orderNo: string,
  fields: { endRole: 'talent' | 'user' },
  options?: RequestOptions,
) => request.post('/talent/endService', { order_no: orderNo.trim(), ...fields }, options)

/** The buyer pays a renewal that customer service has made. */
export const confirmOrderRenewal = (
  body: { renewal_id: number } & PayParams,
  options?: RequestOptions,
) =>
  request.post('/talent/confirmRenewOrder', body, options).then((answer) => ({
    ...presentTextsOf(answer, 'order_no'),
    ...presentNumbersOf(answer, 'quantity'),
  }))
