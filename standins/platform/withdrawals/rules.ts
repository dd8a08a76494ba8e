/*
 * Holds the steps of the contract and the two moments of a withdrawal: its creation as undecided,
 * and the decision that completes the same record. Requests, test control and seed share these
 * functions; moving the coins is left to the callers.
 */
import { beijingTime } from '../clock'
import type { World } from '../world'
import type { Withdrawal } from './records'

/** The way to a signed contract, by its status. */
export const contractSteps = new Map([
  [0, '未注册'],
  [2, '未认证'],
  [5, '已认证未签约'],
  [6, '已签约'],
])

/**
 * The id is drawn first and ends the order number as well: id 70001 on 2 March 2030 gives
 * TX2030030270001.
 */
export const newWithdrawal = (
  world: World,
  amounts: Pick<Withdrawal, 'ml_amount' | 'rmb_amount'>,
  created_at = beijingTime(),
): Withdrawal => ({
  id: ++world.lastId,
  order_no: `TX${created_at.slice(0, 10).replaceAll('-', '')}${world.lastId}`,
  ...amounts,
  actual_amount: 0,
  status: 0,
  status_name: '待审核',
  reject_reason: '',
  pay_fail_reason: '',
  created_at,
  paid_at: '',
})

export interface Decision {
  /** 1 paid, 2 refused, 5 payment failed. */
  status: 1 | 2 | 5
  reason?: string
}

export function decide(
  withdrawal: Withdrawal,
  { status, reason = '' }: Decision,
  paid_at = beijingTime(),
) {
  const outcome = {
    1: { status_name: '已打款', actual_amount: afterTax(withdrawal.rmb_amount), paid_at },
    2: { status_name: '已拒绝', reject_reason: reason },
    5: { status_name: '打款失败', pay_fail_reason: reason },
  }[status]
  // Changes the record in place, so the account's list shows the decision without being touched.
  Object.assign(withdrawal, { status, ...outcome })
}

/**
 * Times 94 gives the payout in hundredths, rounded before the division: 205 yuan become 19,270 and
 * then 192.7.
 */
const afterTax = (yuan: number) => Math.round(yuan * 94) / 100
