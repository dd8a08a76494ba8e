import { type Paging, toRows } from '@/client/core/api/lists'
import {
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  readNumber,
  readObject,
  textsOf,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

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

/** `star_amount` charm coins become `rmb_amount` yuan. */
export type WithdrawPackage = ReturnType<typeof toWithdrawPackage>
const toWithdrawPackage = (record: RawRecord) => ({
  ...numbersOf(record, 'id', 'star_amount', 'rmb_amount'),
  ...presentTextsOf(record, 'name'),
})

export type WithdrawRecord = ReturnType<typeof toWithdrawRecord>
const toWithdrawRecord = (record: RawRecord) => ({
  ...numbersOf(record, 'id'),
  /** 1 paid, 2 refused, 5 payment failed; any other waits. */
  ...presentNumbersOf(record, 'status'),
  /** Charm coins taken off, yuan applied for, and yuan paid out. */
  ...presentNumbersOf(record, 'ml_amount', 'rmb_amount', 'actual_amount'),
  ...presentTextsOf(record, 'order_no', 'status_name', 'reject_reason', 'pay_fail_reason'),
  ...presentTextsOf(record, 'created_at', 'paid_at'),
})

export const getContractStatus = (options?: RequestOptions) =>
  request.get('/contract/status', options).then(toContractInfo)

export const getWithdrawPackages = (options?: RequestOptions) =>
  request
    .get('/withdraw/packages', options)
    .then((answer) => ({ list: toRows(toWithdrawPackage)(answer) }))

export const applyWithdraw = (
  body: { bank_card_id?: number } & ({ amount: number } | { package_id: number }),
  options?: RequestOptions,
) => request.post('/withdraw/apply', body, options)

export const getWithdrawList = (query: Paging, options?: RequestOptions) =>
  request
    .get('/withdraw/list', { ...options, params: query })
    .then((answer) => ({ list: toRows(toWithdrawRecord)(answer) }))
