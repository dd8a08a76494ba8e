import charmIcon from '@/resources/images/common/icon-charm.png'
import diamondIcon from '@/resources/images/common/icon-diamond.png'
import secondDiamondIcon from '@/resources/images/common/icon-diamond-2.png'

export interface Currency {
  key: string
  name: string
  unit: string
  icon: string
  icon2?: string
}

/** What customers pay with; `zs` in the user's balance. */
export const DIAMOND: Currency = {
  key: 'diamond',
  name: '钻石',
  unit: '颗',
  icon: diamondIcon,
  icon2: secondDiamondIcon,
}

/** What talents earn; `ml` in the user's balance. */
export const CHARM: Currency = { key: 'charm', name: '心币', unit: '个', icon: charmIcon }

let grouped: Intl.NumberFormat | undefined

export function formatNumber(value: unknown): string {
  const number = Number(value)
  if (!Number.isFinite(number)) return '0'
  // Making it takes about 15 ms, which no page should spend before it shows anything.
  grouped ??= new Intl.NumberFormat('zh-CN')
  return grouped.format(number)
}

/** Nothing that isn't known yet is shown as 0. */
export const formatKnown = (amount: number | null | undefined): string =>
  amount === null || amount === undefined ? '--' : formatNumber(amount)

/** "1,200钻石" */
export const formatDiamonds = (amount: unknown): string => formatNumber(amount) + DIAMOND.name

export const PayType = { DIAMOND: 3, STORE_CARD: 4 } as const

export interface PayParams {
  /** A value of `PayType`. */
  pay_type: number
  user_card_id?: number
}

export const buildPayParams = (storeCardId?: number | null): PayParams =>
  storeCardId && storeCardId > 0
    ? { pay_type: PayType.STORE_CARD, user_card_id: storeCardId }
    : { pay_type: PayType.DIAMOND }
