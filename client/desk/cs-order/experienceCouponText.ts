import { DIAMOND } from '@/client/core/api/currency'
import type { UserCoupon } from '@/client/ordering/vouchers/couponApi'

/** What a voucher of customer service pays, and until when. */
export function experienceCouponText({ name, face_value_zs, expire_at }: UserCoupon): string {
  const value = face_value_zs > 0 ? `${face_value_zs}${DIAMOND.name}` : '不限额'
  const day = expire_at && `${expire_at.slice(5, 10)}到期`
  return [name, value, day].filter(Boolean).join(' · ')
}
