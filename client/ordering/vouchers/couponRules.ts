import { formatDiamonds } from '@/client/core/api/currency'
import { parseServerTime } from '@/client/core/time/serverTime'
import { CouponStatus, type UserCoupon } from './couponApi'

const expiryOf = ({ expire_at }: UserCoupon) =>
  parseServerTime(expire_at) ?? Number.MAX_SAFE_INTEGER

/** What can be chosen, the soonest to expire first. */
export const usableCoupons = (coupons: readonly UserCoupon[]): UserCoupon[] =>
  coupons
    .filter(({ id, status }) => id > 0 && status === CouponStatus.UNUSED)
    .sort((one, other) => expiryOf(one) - expiryOf(other))

/** The server knows what a coupon without a face value pays; here it changes nothing. */
export const amountAfterCoupon = (amount: number, coupon: UserCoupon | undefined): number =>
  Math.max(0, Math.max(0, amount) - (coupon?.face_value_zs ?? 0))

export function couponOptionText({ name, face_value_zs, expire_at }: UserCoupon): string {
  const value = face_value_zs > 0 ? `减${formatDiamonds(face_value_zs)}` : '不限额'
  const [, month, day] = /^\d{4}-(\d{1,2})-(\d{1,2})/.exec(expire_at) ?? []
  const expiry = month && `${Number(month)}月${Number(day)}日到期`
  return [name, value, expiry].filter(Boolean).join(' · ')
}
