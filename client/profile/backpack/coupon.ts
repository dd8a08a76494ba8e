import { DIAMOND, formatNumber } from '@/client/core/api/currency'
import {
  CouponStatus,
  couponStatusLabels,
  type UserCoupon,
} from '@/client/ordering/vouchers/couponApi'

const tones = {
  [CouponStatus.UNUSED]: 'success',
  [CouponStatus.USED]: 'info',
  [CouponStatus.EXPIRED]: 'warning',
  [CouponStatus.VOIDED]: 'neutral',
} as const

/** A coupon in a state that the client doesn't know can't be used either. */
export function couponStatusBadge(status: number) {
  const known = status in tones ? (status as CouponStatus) : CouponStatus.VOIDED
  return { tone: tones[known], label: couponStatusLabels[known] }
}

export function couponFacts(coupon: UserCoupon) {
  const { face_value_zs: value, clubs, remark, status, used_at, used_order_no } = coupon
  const clubNames = clubs.map(({ name }) => name).filter(Boolean)
  const facts = {
    面额: value > 0 ? `${formatNumber(value)} ${DIAMOND.unit}${DIAMOND.name}` : '不限额',
    适用俱乐部: clubNames.join('、') || '全平台俱乐部可用',
    使用说明: remark || '暂无使用说明',
  }
  if (status !== CouponStatus.USED) return facts
  return { ...facts, 核销时间: used_at || '-', 核销订单号: used_order_no || '-' }
}
