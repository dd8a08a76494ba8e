import { beijingTime } from '../clock'
import { charmRates } from '../wallet/rates'
import type { World } from '../world'
import { type Decision, decide, newWithdrawal } from './rules'

const threeDays = 3 * 24 * 60

/** Newest first; what came before was all paid. */
const lastOnes: (Decision | undefined)[] = [
  undefined,
  { status: 2, reason: '银行卡户名与实名信息不一致，请重新绑定后申请' },
  { status: 1 },
  { status: 5, reason: '收款银行系统维护，款项已退回' },
]

/** The owner of a club signed long ago, and withdraws every few days. */
export function addWithdrawals(world: World) {
  const account = world.accounts.get(10005)
  if (!account) return
  account.contract_status = 6
  account.withdrawals = Array.from({ length: 26 }, (_, place) => {
    const yuan = 200 + ((place * 170) % 900)
    const minutes = -place * threeDays - 95
    const amounts = { ml_amount: yuan * charmRates.ml2rmb, rmb_amount: yuan }
    const withdrawal = newWithdrawal(world, amounts, beijingTime(minutes))
    const decision = place < lastOnes.length ? lastOnes[place] : { status: 1 as const }
    if (decision) decide(withdrawal, decision, beijingTime(minutes + 26 * 60))
    return withdrawal
  })
}
