import { trimmedText } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export interface RechargePackage {
  id: number
  name: string
  /** Yuan. */
  price: number | string
}

export type PayChannel = 'wechat' | 'alipay'

export interface RechargeOrderRequest {
  /** Absent for an amount of the user's own choice. */
  package_id?: number
  /** Yuan. */
  amount: number
  channel: PayChannel
}

export interface RechargeOrder {
  order_no: string
  /** Yuan to pay. */
  amount: number | string
  channel: PayChannel
  pay_params?: { code_url?: string; qr_code?: string }
  /** Diamonds credited. */
  zs_amount: number
}

export interface RechargePayStatus {
  is_paid?: boolean
  /** 1: paid. */
  status?: number
  /** Diamonds credited. */
  zs_amount?: number
}

export const getRechargePackages = (options?: RequestOptions) =>
  request.get<RechargePackage[]>('/recharge/packages', options)

/** The order is paid by scanning a code ("native"), not in a browser. */
export const createRechargeOrder = (order: RechargeOrderRequest, options?: RequestOptions) =>
  request.post<RechargeOrder>('/recharge/createOrder', { ...order, scene: 'native' }, options)

export const getRechargePayStatus = (order_no: string, options?: RequestOptions) =>
  request.get<RechargePayStatus>('/recharge/payStatus', {
    ...options,
    params: { ...options?.params, order_no },
  })

/** What the payment code holds; without it the order can't be paid by scanning. */
export function rechargeQrText({
  channel,
  pay_params,
}: Pick<RechargeOrder, 'channel' | 'pay_params'>): string {
  return trimmedText(channel === 'wechat' ? pay_params?.code_url : pay_params?.qr_code)
}
