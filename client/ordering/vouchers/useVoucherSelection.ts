import { computed, ref } from 'vue'
import { pending } from '@/client/core/pending'
import type { UserCoupon } from './couponApi'
import { amountAfterCoupon } from './couponRules'

export interface VoucherSelectionOptions {
  /** 0: no club. */
  getClubId: () => number
  getPayAmount: () => number
  /** Whether vouchers can be used now; always when absent. */
  enabled?: () => boolean
}

/** The customer's choice among the cash vouchers that fit what there is to pay. */
export const useVoucherSelection = pending(({ getPayAmount }: VoucherSelectionOptions) => ({
  coupons: computed((): UserCoupon[] => []),
  loading: ref(false),
  useVoucher: ref(false),
  /** 0: the first is taken. */
  manualCouponId: ref(0),
  activeCoupon: computed((): UserCoupon | undefined => undefined),
  /** What payments send as `coupon_id` when above 0. */
  couponId: computed(() => 0),
  discountedAmount: computed(() => amountAfterCoupon(getPayAmount(), undefined)),
  select(_couponId: number): void {},
  async refresh(): Promise<void> {},
  reset(): void {},
}))
