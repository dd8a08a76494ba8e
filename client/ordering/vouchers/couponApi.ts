import { type Paging, toList } from '@/client/core/api/lists'
import { numbersOf, type RawRecord, rowsOf, textsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export const CouponStatus = { UNUSED: 1, USED: 2, EXPIRED: 3, VOIDED: 4 } as const
export type CouponStatus = (typeof CouponStatus)[keyof typeof CouponStatus]

export const couponStatusLabels: Record<CouponStatus, string> = {
  [CouponStatus.UNUSED]: '未使用',
  [CouponStatus.USED]: '已核销',
  [CouponStatus.EXPIRED]: '已过期',
  [CouponStatus.VOIDED]: '已作废',
}

export const CouponType = {
  /** Customer service applies it to an order that it places. */
  EXPERIENCE: 1,
  /** The customer applies it when paying. */
  CASH: 2,
} as const
export type CouponType = (typeof CouponType)[keyof typeof CouponType]

export type UserCoupon = ReturnType<typeof toUserCoupon>
const toUserCoupon = (record: RawRecord) => ({
  /** `status` is a value of `CouponStatus`; a `face_value_zs` of 0 diamonds means no limit. */
  ...numbersOf(record, 'id', 'status', 'face_value_zs'),
  ...textsOf(record, 'name', 'expire_at', 'cover', 'remark', 'used_at', 'used_order_no'),
  /** Where the coupon is valid; empty: everywhere. */
  clubs: rowsOf(record.clubs, (club) => textsOf(club, 'name')),
})

export const getMyCoupons = (query: Paging, options?: RequestOptions) =>
  request.get('/coupon/myCoupons', { ...options, params: query }).then(toList(toUserCoupon))

/** The coupons that a user has for a club; with an amount only those that may pay it. */
export const getUsableCoupons = (
  body: { uid: number; club_id: number; type: CouponType; pay_amount?: number },
  options?: RequestOptions,
) =>
  request
    .post('/coupon/userCoupons', body, { ...options, isChange: false })
    .then(toList(toUserCoupon))
