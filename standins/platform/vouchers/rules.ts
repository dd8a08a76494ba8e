import { Refusal } from '../api/call'
import { beijingTime } from '../clock'
import type { Account, World } from '../world'
import type { Voucher } from './records'

/** A voucher goes with its order: once that is cancelled, it can be used again. */
export const orderPaidWith = ({ orders }: World, { id }: Voucher) =>
  [...orders.values()].find(({ coupon_id, status }) => coupon_id === id && ![4, 5].includes(status))

/** 1 unused, 2 used, 3 expired. */
export function statusOf(world: World, voucher: Voucher) {
  if (orderPaidWith(world, voucher)) return 2
  return voucher.expire_at < beijingTime() ? 3 : 1
}

interface Purchase {
  /** Of the vouchers that may pay it. */
  type: number
  club_id: number
  amount: number
}

export const canPay = (world: World, voucher: Voucher, { type, club_id, amount }: Purchase) =>
  voucher.type === type &&
  statusOf(world, voucher) === 1 &&
  (voucher.club_ids.length === 0 || voucher.club_ids.includes(club_id)) &&
  voucher.least_amount <= amount

/** What one of the account's cash vouchers leaves to pay; an id of 0 is none. */
export function afterVoucher(
  world: World,
  account: Account,
  id: number,
  { club_id, amount }: Omit<Purchase, 'type'>,
) {
  if (!id) return amount
  const voucher = account.vouchers.find((one) => one.id === id)
  if (!voucher || !canPay(world, voucher, { type: 2, club_id, amount }))
    throw new Refusal('代金券不可用，请重新选择')
  return Math.max(0, amount - voucher.face_value_zs)
}
