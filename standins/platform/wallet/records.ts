interface WalletEntry {
  code: 'zs' | 'ml'
  /** 1 income, 2 spending. */
  type: number
  amount: number
  balance: number
  action_name: string
  remark: string
  created_at: string
}

interface BankCard {
  id: number
  real_name: string
  idcard: string
  bank_name: string
  bank_card_no: string
  bank_branch: string
  bank_mobile: string
}

interface Recharge {
  uid: number
  zs_amount: number
  is_paid: boolean
}

export const initialRecharges = () => ({
  /** By order number. */
  recharges: new Map<string, Recharge>(),
})

/** Part of an account. */
export const initialWallet = () => ({
  /** Diamonds, charm coins, and the diamonds spent in total. */
  zs: 0,
  ml: 0,
  spend_zs: 0,
  wallet_log: [] as WalletEntry[],
  bank_cards: [] as BankCard[],
})
