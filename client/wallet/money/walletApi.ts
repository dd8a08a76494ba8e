import { type Paging, toRows } from '@/client/core/api/lists'
import {
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  textsOf,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export type CharmPackage = Pick<ExchangePackage, 'id' | 'name' | 'star_amount'>

/** `star_amount` charm coins become `zs_amount` diamonds. */
export type ExchangePackage = ReturnType<typeof toExchangePackage>
const toExchangePackage = (record: RawRecord) => ({
  ...numbersOf(record, 'id', 'star_amount', 'zs_amount'),
  ...presentTextsOf(record, 'name'),
})

/** `type` 1 is income. */
export type WalletLogEntry = ReturnType<typeof toLogEntry>
const toLogEntry = (record: RawRecord) => ({
  ...textsOf(record, 'created_at'),
  ...numbersOf(record, 'amount', 'balance'),
  ...presentTextsOf(record, 'remark', 'action_name'),
  ...presentNumbersOf(record, 'type'),
})

export const getPendingSettlement = (options?: RequestOptions) =>
  request
    .get('/user/pendingSettlement', options)
    .then((answer) => presentNumbersOf(answer, 'total_ml'))

export const getExchangePackages = (options?: RequestOptions) =>
  request
    .get('/user/exchangePackages', options)
    .then((answer) => ({ list: toRows(toExchangePackage)(answer) }))

export const exchangeCharm = (
  body: { amount: number } | { package_id: number },
  options?: RequestOptions,
) =>
  request
    .post('/user/exchange', body, options)
    .then((answer) => presentNumbersOf(answer, 'zs_balance', 'ml_balance'))

export const getWalletLog = (query: { code: 'zs' | 'ml' } & Paging, options?: RequestOptions) =>
  request
    .get('/user/walletLog', { ...options, params: query })
    .then((answer) => ({ list: toRows(toLogEntry)(answer) }))
