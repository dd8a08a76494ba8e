import { type Paging, rowsIn } from '@/client/core/api/lists'
import { readNumber, readObject, textsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'
import type { CharmPackage } from './walletApi'

/** How far the contract has come that every withdrawal needs. */
export const ContractStatus = {
  Unregistered: 0,
  RegisterFailed: 1,
  Unverified: 2,
  Verifying: 3,
  VerifyFailed: 4,
  VerifiedUnsigned: 5,
  Signed: 6,
} as const

export const isContractSigned = (status: unknown): boolean => status === ContractStatus.Signed

export type ContractInfo = ReturnType<typeof toContractInfo>
function toContractInfo(answer: unknown) {
  const record = readObject(answer) ?? {}
  return {
    status: readNumber(record.status),
    /** The code to scan holds `qrcode_url`. */
    ...textsOf(record, 'status_name', 'qrcode_url', 'fail_reason'),
  }
}

export interface WithdrawPackage extends CharmPackage {
  /** Yuan paid out. */
  rmb_amount: number | string
}

export interface WithdrawRecord {
  id: number
  order_no?: string
  /** Charm coins taken off. */
  ml_amount?: number | string
  /** Yuan applied for, and yuan paid out. */
  rmb_amount?: number | string
  actual_amount?: number | string
  /** 1 paid, 2 refused, 5 payment failed; any other waits. */
  status?: number
  status_name?: string
  reject_reason?: string
  pay_fail_reason?: string
  created_at?: string
  paid_at?: string
}

export const getContractStatus = (options?: RequestOptions) =>
  request.get('/contract/status', options).then(toContractInfo)

export const getWithdrawPackages = (options?: RequestOptions) =>
  request
    .get('/withdraw/packages', options)
    .then((answer) => ({ list: rowsIn<WithdrawPackage>(answer) }))

export const applyWithdraw = (
  body: { bank_card_id?: number } & ({ amount: number } | { package_id: number }),
  options?: RequestOptions,
) => request.post('/withdraw/apply', body, options)

export const getWithdrawList = (query: Paging, options?: RequestOptions) =>
  request
    .get('/withdraw/list', { ...options, params: query })
    .then((answer) => ({ list: rowsIn<WithdrawRecord>(answer) }))
