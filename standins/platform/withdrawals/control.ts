import { accountOf } from '../people/rules'
import { book } from '../wallet/rules'
import type { World } from '../world'
import { type Decision, decide } from './rules'

export const withdrawalControl = (world: World) => ({
  /** What becomes of the user's newest withdrawal; the coins of a failed one come back. */
  decideWithdrawal: ({ uid, ...decision }: Decision & { uid: number }) => {
    const account = accountOf(world, uid)
    const [newest] = account.withdrawals
    if (!newest) return
    decide(newest, decision)
    if (decision.status !== 1) book(account, 'ml', newest.ml_amount, '提现退回', decision.reason)
  },
})
