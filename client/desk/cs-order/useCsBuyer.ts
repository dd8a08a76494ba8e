import { computed, ref, shallowRef } from 'vue'
import { getUnfinishedTalentRequests } from '@/client/core/api/talentRequest'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { CouponType, getUsableCoupons, type UserCoupon } from '@/client/ordering/vouchers/couponApi'
import { usableCoupons } from '@/client/ordering/vouchers/couponRules'
import type { CsCustomerBrief } from '../dispatch/csBriefs'

const quiet = { silent: true, skipErrorToast: true }

/** For whom customer service orders, and what of theirs matters for it. */
export function useCsBuyer(clubId: number, fixedBuyer?: CsCustomerBrief) {
  const buyer = shallowRef<CsCustomerBrief>()

  /** "blocked": the buyer has published a request of their own; "error": nobody knows. */
  const publishBlock = ref<'idle' | 'loading' | 'blocked' | 'clear' | 'error'>('idle')
  const latestBlock = latestOnly()

  const answeredCoupons = shallowRef<UserCoupon[]>([])
  const coupons = computed(() => usableCoupons(answeredCoupons.value))
  const useCoupon = ref(false)
  /** 0: the first is taken. */
  const pickedCouponId = ref(0)
  const latestCoupons = latestOnly()

  function choose(chosen: CsCustomerBrief): void {
    buyer.value = chosen
    void checkPublishBlock()
    void loadCoupons(chosen.uid)
  }

  async function checkPublishBlock(): Promise<void> {
    const { uid } = buyer.value ?? {}
    if (!uid) return
    publishBlock.value = 'loading'
    const request = getUnfinishedTalentRequests({ uid }, quiet)
    const answer = await latestBlock(request, checkPublishBlock).catch(() => null)
    if (answer) publishBlock.value = answer.list.length > 0 ? 'blocked' : 'clear'
    else if (answer === null) publishBlock.value = 'error'
  }

  // They may have published one meanwhile, which is why customer service was refused.
  onFailedChange(['/talent/csCreateRequest', '/talent/csPlaceOrder'], checkPublishBlock)

  async function loadCoupons(uid: number): Promise<void> {
    answeredCoupons.value = []
    useCoupon.value = false
    pickedCouponId.value = 0
    const query = { uid, club_id: clubId, type: CouponType.EXPERIENCE }
    const reading = latestCoupons(getUsableCoupons(query, quiet), () => loadCoupons(uid))
    const answer = await reading.catch(() => undefined)
    if (answer) answeredCoupons.value = answer.list
  }

  function pickCoupon(id: number): void {
    pickedCouponId.value = id
    useCoupon.value = true
  }

  if (fixedBuyer) choose(fixedBuyer)

  return {
    buyer,
    uid: computed(() => buyer.value?.uid ?? 0),
    choose,
    publishBlock,
    checkPublishBlock,
    coupons,
    useCoupon,
    couponId: computed(() => pickedCouponId.value || (coupons.value[0]?.id ?? 0)),
    pickCoupon,
  }
}
