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
const retryAfterMs = 5000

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
  // Or the customer would pay without the vouchers that they have.
  const retry = useTimeoutFn(refresh, retryAfterMs, { immediate: false })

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
    if (!enabled() || uid <= 0 || !club_id) return take([])
    loading.value = true
    const pay_amount = Math.floor(Math.max(0, getPayAmount()))
    const query = { uid, club_id, type: CouponType.CASH, pay_amount }
    let isUnanswered = false
    const answer = await latest(
      getUsableCoupons(query, { silent: true }).catch((failure) => {
        isUnanswered = !isRefusedByServer(failure)
        return null
      }),
    )
    if (answer === undefined) return
    // Without an answer the one in use is as good as before.
    const kept = isUnanswered && useVoucher.value ? answered.value : []
    take(answer?.list ?? kept)
    if (isUnanswered) retry.start()
  }

  /** The newest list; answers that are still under way come too late. */
  function take(list: UserCoupon[]): void {
    void latest(Promise.resolve())
    retry.stop()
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

  function reset(): void {
    changePause.stop()
    take([])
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
