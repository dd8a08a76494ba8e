import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick, ref } from 'vue'
import type { UserInfo } from '@/client/core/api/userRecords'
import { ApiError } from '@/client/core/http/request'
import { useUserStore } from '@/client/core/stores/user'
import { getUsableCoupons, type UserCoupon } from './couponApi'
import { useVoucherSelection } from './useVoucherSelection'

vi.mock('@/client/core/http/untilServerAnswers')
vi.mock('./couponApi', async (original) => ({ ...(await original()), getUsableCoupons: vi.fn() }))

const coupon = (id: number, face_value_zs = 30) => ({
  ...{ id, face_value_zs, status: 1, name: '代金券', expire_at: `2024-06-0${id}` },
  ...{ cover: '', remark: '', used_at: '', used_order_no: '', clubs: [] },
})
const amount = ref(0)
const enabled = ref(true)
let scope: EffectScope
let vouchers: ReturnType<typeof useVoucherSelection>

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 5 } as UserInfo
  amount.value = 100
  enabled.value = true
  scope?.stop()
  scope = effectScope()
  const options = { getClubId: () => 1, getPayAmount: () => amount.value }
  vouchers = scope.run(() =>
    useVoucherSelection({ ...options, enabled: () => enabled.value }),
  ) as typeof vouchers
})

const answerWith = (...list: UserCoupon[]) =>
  vi.mocked(getUsableCoupons).mockResolvedValue({ total: list.length, list })

async function pay(next: number, pause = 300) {
  amount.value = next
  await nextTick()
  await vi.advanceTimersByTimeAsync(pause)
}

test('the amount is asked about once it stands, in whole diamonds', async () => {
  answerWith()
  await pay(80, 299)
  await pay(90, 299)
  expect(getUsableCoupons).not.toHaveBeenCalled()
  await pay(99.7)
  const query = { uid: 5, club_id: 1, type: 2, pay_amount: 99 }
  expect(getUsableCoupons).toHaveBeenCalledExactlyOnceWith(query, { silent: true })

  await pay(50, 299)
  scope.stop()
  await vi.advanceTimersByTimeAsync(1000)
  expect(getUsableCoupons).toHaveBeenCalledOnce()
})

test('without a pick the voucher that ends first pays; a picked one that no longer fits switches off', async () => {
  answerWith(coupon(2), coupon(1, 10))
  await vouchers.refresh()
  expect([vouchers.couponId.value, vouchers.discountedAmount.value]).toEqual([0, 100])
  vouchers.useVoucher.value = true
  expect([vouchers.couponId.value, vouchers.discountedAmount.value]).toEqual([1, 90])
  vouchers.select(2)
  expect([vouchers.couponId.value, vouchers.discountedAmount.value]).toEqual([2, 70])

  // What costs nothing for a moment needs none, and keeps the choice.
  await pay(0)
  expect([vouchers.coupons.value, vouchers.couponId.value]).toEqual([[], 0])
  vi.mocked(getUsableCoupons).mockRejectedValueOnce(new Error('offline'))
  await pay(90)
  expect([vouchers.couponId.value, vouchers.discountedAmount.value]).toEqual([2, 60])

  answerWith(coupon(1, 10))
  await pay(20)
  expect([vouchers.useVoucher.value, vouchers.manualCouponId.value]).toEqual([false, 0])
  expect(vouchers.discountedAmount.value).toBe(20)
})

test.each([
  ['a reset', () => vouchers.reset()],
  [
    'switching off',
    () =>
      pay(100)
        .then(() => (enabled.value = false))
        .then(() => pay(100)),
  ],
  ['a newer question', () => vouchers.refresh()],
])('%s outdates the answer on its way', async (_, outdate) => {
  answerWith()
  let answer = (_: { total: number; list: UserCoupon[] }) => {}
  vi.mocked(getUsableCoupons).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const asked = vouchers.refresh()
  expect(vouchers.loading.value).toBe(true)
  await outdate()
  expect(vouchers.loading.value).toBe(false)
  answer({ total: 1, list: [coupon(1)] })
  await asked
  expect(vouchers.coupons.value).toEqual([])
})

test('a failure leaves no vouchers until they can be read, if they ever can', async () => {
  answerWith(coupon(1))
  await vouchers.refresh()
  vi.mocked(getUsableCoupons).mockRejectedValue(new ApiError(-1, '网络异常'))
  await vouchers.refresh()
  expect([vouchers.coupons.value, vouchers.loading.value]).toEqual([[], false])
  answerWith(coupon(1))
  await vi.advanceTimersByTimeAsync(2000)
  expect(vouchers.coupons.value).toHaveLength(1)

  vi.mocked(getUsableCoupons).mockReset().mockRejectedValue(new ApiError(403, '暂不支持'))
  await vouchers.refresh()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(getUsableCoupons).toHaveBeenCalledOnce()
})
