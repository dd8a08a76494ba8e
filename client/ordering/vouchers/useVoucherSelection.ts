import { useTimeoutFn } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { isRefusedByServer } from '@/client/core/http/request'
import { useUserStore } from '@/client/core/stores/user'
import { CouponType, getUsableCoupons, type UserCoupon } from './couponApi'
import { amountAfterCoupon, usableCoupons } from './couponRules'

interface VoucherSelectionOptions {
  /** 0: no club. */
  getClubId: () => number
  getPayAmount: () => number
  /** Whether vouchers can be used now; always when absent. */
  enabled?: () => boolean
}

/** How long an amount has to stand before its vouchers are asked for. */
const changePauseMs = 300

/**
 * The customer's choice among the cash vouchers that fit what there is to pay. It follows the
 * amount; the first time a screen asks by `refresh`.
 */
export function useVoucherSelection({
  getClubId,
  getPayAmount,
  enabled = () => true,
}: VoucherSelectionOptions) {
  const answered = shallowRef<UserCoupon[]>([])
  const usable = computed(() => usableCoupons(answered.value))
  /** What costs nothing needs none. */
  const coupons = computed(() => (getPayAmount() > 0 ? usable.value : []))
  const loading = ref(false)
  const useVoucher = ref(false)
  /** 0: the first is taken. */
  const manualCouponId = ref(0)
  const latest = latestOnly()
  const changePause = useTimeoutFn(refresh, changePauseMs, { immediate: false })
  watch([getPayAmount, getClubId, enabled], () => changePause.start())

  const isPicked = ({ id }: UserCoupon) => id === manualCouponId.value
  const activeCoupon = computed(() =>
    useVoucher.value ? (coupons.value.find(isPicked) ?? coupons.value[0]) : undefined,
  )
  /** What payments send as `coupon_id` when above 0. */
  const couponId = computed(() => activeCoupon.value?.id ?? 0)
  const discountedAmount = computed(() => amountAfterCoupon(getPayAmount(), activeCoupon.value))

  async function refresh(): Promise<void> {
    changePause.stop()
    const uid = useUserStore().profile?.uid ?? 0
    const club_id = getClubId()
    if (!enabled() || uid <= 0 || !club_id) return clear()
    loading.value = true
    const pay_amount = Math.floor(Math.max(0, getPayAmount()))
    const query = { uid, club_id, type: CouponType.CASH, pay_amount }
    // Or the customer would pay without the vouchers that they have.
    const answer = await latest(getUsableCoupons(query, { silent: true }), refresh).catch(
      // Without an answer the one in use is as good as before.
      (failure) => ({
        list: useVoucher.value && !isRefusedByServer(failure) ? answered.value : [],
      }),
    )
    if (answer) take(answer.list)
  }

  function take(list: UserCoupon[]): void {
    answered.value = list
    loading.value = false
    // A voucher that the customer had picked is never replaced by another one.
    if (useVoucher.value && manualCouponId.value > 0 && !usable.value.some(isPicked)) dropChoice()
  }

  function dropChoice(): void {
    useVoucher.value = false
    manualCouponId.value = 0
  }

  function select(id: number): void {
    manualCouponId.value = id
    useVoucher.value = true
  }

  function clear(): void {
    latest.drop()
    take([])
  }

  function reset(): void {
    changePause.stop()
    clear()
    dropChoice()
  }

  return {
    coupons,
    loading,
    useVoucher,
    manualCouponId,
    activeCoupon,
    couponId,
    discountedAmount,
    select,
    refresh,
    reset,
  }
}
