import { toRows } from '@/client/core/api/lists'
import {
  numbersOf,
  presentFlagsOf,
  presentNumbersOf,
  type RawRecord,
  readObject,
  textsOf,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'
import { idText } from '@/shared/utils/imUserId'

/** The price is in yuan. */
export type RechargePackage = ReturnType<typeof toPackage>
const toPackage = (record: RawRecord) => ({
  ...numbersOf(record, 'id', 'price'),
  ...textsOf(record, 'name'),
})

export type PayChannel = 'wechat' | 'alipay'

interface RechargeOrderRequest {
  /** Absent for an amount of the user's own choice. */
  package_id?: number
  /** Yuan. */
  amount: number
  channel: PayChannel
}

export type RechargeOrder = ReturnType<typeof toRechargeOrder>
export function toRechargeOrder(answer: unknown) {
  const order = readObject(answer) ?? {}
  return {
    order_no: idText(order.order_no),
    ...textsOf(order, 'channel'),
    /** Yuan to pay, and diamonds credited. */
    ...numbersOf(order, 'amount', 'zs_amount'),
    pay_params: textsOf(readObject(order.pay_params) ?? {}, 'code_url', 'qr_code'),
  }
}

/** Also paid: `status` 1. The diamonds credited are `zs_amount`. */
export type RechargePayStatus = ReturnType<typeof toPayStatus>
const toPayStatus = (answer: unknown) => ({
  ...presentFlagsOf(answer, 'is_paid'),
  ...presentNumbersOf(answer, 'status', 'zs_amount'),
})

export const getRechargePackages = (options?: RequestOptions) =>
  request.get('/recharge/packages', options).then(toRows(toPackage))

/** The order is paid by scanning a code ("native"), not in a browser. */
export const createRechargeOrder = (order: RechargeOrderRequest, options?: RequestOptions) =>
  request
    .post('/recharge/createOrder', { ...order, scene: 'native' }, options)
    .then(toRechargeOrder)

export const getRechargePayStatus = (order_no: string, options?: RequestOptions) =>
  request
    .get('/recharge/payStatus', { ...options, params: { ...options?.params, order_no } })
    .then(toPayStatus)

/** What the payment code holds; without it the order can't be paid by scanning. */
export const rechargeQrText = ({ channel, pay_params }: RechargeOrder): string =>
  channel === 'wechat' ? pay_params.code_url : pay_params.qr_code
