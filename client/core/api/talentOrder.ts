import { type RequestOptions, request } from '../http/request'
import type { PayParams } from './currency'
import type { Paging } from './lists'
import { presentNumbersOf, presentTextsOf, type RawRecord } from './readers'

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

/** Answers as the server does: a list, or a record that holds one. */
export const getTalentOrderList = (
  query: { role?: TalentOrderRole; status?: number } & Paging,
  options?: RequestOptions,
) =>
  request.get('/talent/orderList', {
    ...options,
    params: { page: 1, size: 10, role: TalentOrderRole.BUYER, ...query },
  })

/** As the server sends it; whoever reads the order knows its record. */
export const getOrderDetail = <Order = RawRecord>(orderNo: string, options?: RequestOptions) =>
  request.get('/user/orderDetail', {
    ...options,
    params: { order_no: orderNo.trim() },
  }) as Promise<Order>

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
