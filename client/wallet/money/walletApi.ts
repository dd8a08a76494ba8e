import { type Paging, rowsIn } from '@/client/core/api/lists'
import { recordOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export interface CharmPackage {
  id: number
  name?: string
  /** Charm coins spent. */
  star_amount: number
}

export interface ExchangePackage extends CharmPackage {
  /** Diamonds received. */
  zs_amount: number
}

export interface WalletLogEntry {
  created_at: string | number
  remark?: string
  action_name?: string
  amount: number | string
  balance: number | string
  /** 1: income. */
  type?: number
}

export const getPendingSettlement = (options?: RequestOptions) =>
  request.get<{ total_ml?: number }>('/user/pendingSettlement', options)

export const getExchangePackages = (options?: RequestOptions) =>
  request
    .get('/user/exchangePackages', options)
    .then((answer) => ({ list: rowsIn<ExchangePackage>(answer) }))

export const exchangeCharm = (
  body: { amount: number } | { package_id: number },
  options?: RequestOptions,
) =>
  request
    .post<{ zs_balance: number; ml_balance: number }>('/user/exchange', body, options)
    .then(recordOf)

export const getWalletLog = (query: { code: 'zs' | 'ml' } & Paging, options?: RequestOptions) =>
  request
    .get('/user/walletLog', { ...options, params: query })
    .then((answer) => ({ list: rowsIn<WalletLogEntry>(answer) }))
