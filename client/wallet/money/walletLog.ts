import { numberOf, trimmedText } from '@/client/core/api/readers'
import type { WalletLogEntry } from './walletApi'
import type { WithdrawRecord } from './withdrawApi'

export type WalletLogRow = ReturnType<typeof mapWalletLogEntry>

/** `position` counts through all pages: entries have no number of their own. */
export function mapWalletLogEntry(entry: WalletLogEntry, position: number) {
  const remark = trimmedText(entry.remark)
  const action = trimmedText(entry.action_name)
  return {
    id: `${entry.created_at || 'record'}-${position}`,
    title: remark || action || '资产变动',
    remark: remark && action !== remark ? action : '',
    amount: Math.abs(numberOf(entry.amount)),
    balance: numberOf(entry.balance),
    time: entry.created_at || '-',
    income: entry.type === 1,
  }
}

/** Why a withdrawal came to nothing; empty when it didn't, or nobody said. */
export function withdrawFailureReason(record: WithdrawRecord): string {
  if (record.status === 2) return trimmedText(record.reject_reason)
  return record.status === 5 ? trimmedText(record.pay_fail_reason) : ''
}
