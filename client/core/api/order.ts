import { type RequestOptions, request } from '../http/request'
import type { PayParams } from './currency'

/** As the server sends it; whoever reads the order knows its record. */
export const getOrderDetail = <Order = Record<string, unknown>>(
  orderNo: string,
  options?: RequestOptions,
) => request.get<Order>('/user/orderDetail', { ...options, params: { order_no: orderNo.trim() } })

/** The service ends when every side has said so. */
export const endOrderService = (
  orderNo: string,
  fields: { endRole: 'talent' | 'user' },
  options?: RequestOptions,
) => request.post('/talent/endService', { order_no: orderNo.trim(), ...fields }, options)

export const createRefundNegotiation = (
  body: { order_no: string; content: string; refund_amount: number },
  options?: RequestOptions,
) => request.post('/talent/createNegotiation', body, options)

export const acceptRefundNegotiation = (
  body: { negotiation_id: number },
  options?: RequestOptions,
) => request.post('/talent/acceptNegotiation', body, options)

export const rejectRefundNegotiation = (
  body: { negotiation_id: number; reply?: string },
  options?: RequestOptions,
) => request.post('/talent/rejectNegotiation', body, options)

export const renewOrder = (
  body: { order_no: string; quantity: number } & PayParams,
  options?: RequestOptions,
) => request.post<{ pay_price?: number; quantity?: number }>('/talent/renewOrder', body, options)

/** Customer service renews for the buyer, who then pays by `confirmOrderRenewal`. */
export const renewCsOrder = (
  body: { order_no: string; quantity: number },
  options?: RequestOptions,
) => request.post<{ quantity?: number; unit?: string }>('/talent/csRenewOrder', body, options)

export const confirmOrderRenewal = (
  body: { renewal_id: number } & PayParams,
  options?: RequestOptions,
) =>
  request.post<{ order_no?: string; quantity?: number }>('/talent/confirmRenewOrder', body, options)
