import { beijingTime } from '../clock'
import type { Account } from '../world'

/** Moves diamonds or charm coins and writes the wallet's log. */
export function book(
  account: Account,
  code: 'zs' | 'ml',
  amount: number,
  action_name: string,
  remark = '',
) {
  account[code] += amount
  if (code === 'zs' && amount < 0) account.spend_zs -= amount
  account.wallet_log.unshift({
    code,
    type: amount > 0 ? 1 : 2,
    amount: Math.abs(amount),
    balance: account[code],
    action_name,
    remark,
    created_at: beijingTime(),
  })
}
