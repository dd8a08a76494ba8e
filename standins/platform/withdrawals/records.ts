export interface Withdrawal {
  id: number
  order_no: string
  /** Charm coins, the yuan they stand for, and the yuan paid out. */
  ml_amount: number
  rmb_amount: number
  actual_amount: number
  status: number
  status_name: string
  reject_reason: string
  pay_fail_reason: string
  created_at: string
  paid_at: string
}

/** Part of an account. */
export const initialWithdrawals = () => ({
  /** 0 not registered, 2 not verified, 5 verified, 6 signed. */
  contract_status: 0,
  withdrawals: [] as Withdrawal[],
})
