import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import type { UserInfo } from '@/client/core/api/userRecords'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { tellOrdersChanged } from '@/client/core/stores/changedOrders'
import { useUserStore } from '@/client/core/stores/user'
import { confirmCsOrder } from '../orderingApi'
import { getUsableCoupons, type UserCoupon } from '../vouchers/couponApi'
import { useOrderConfirmation } from './useOrderConfirmation'

vi.mock('../orderingApi')
vi.mock('../vouchers/couponApi', { spy: true })
vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/http/toast')

const payload = { order_no: 'A1', body: '王冠', order_price: 200 }

test('an order is not paid once its dialog is closed while the price is read again', async () => {
  setActivePinia(createPinia())
  const open = ref(true)
  const paid = useOrderConfirmation(open, { payload }).pay()
  open.value = false
  expect(await paid).toBeUndefined()
  expect(confirmCsOrder).not.toHaveBeenCalled()
  expect(showToast).not.toHaveBeenCalled()
})

test('an order that was paid on another device is no longer asked about', async () => {
  setActivePinia(createPinia())
  vi.mocked(getOrderDetail).mockResolvedValue({ status: 1 })
  const open = ref(true)
  useOrderConfirmation(open, { payload })
  tellOrdersChanged()
  await flushPromises()
  expect(open.value).toBe(false)
})

const lost = new ApiError(-1, '网络异常')
test.each([
  ['is refused', new ApiError(1, '余额不足'), 6, undefined, '余额不足', true],
  ['comes too late', new ApiError(1, '订单已处理'), 1, undefined, '订单已处理', false],
  ['is lost', lost, 6, undefined, '网络异常', true],
  ['is lost on the way back', lost, 1, 'A1', '订单确认成功', true],
])('a payment that %s', async (_, failure, status, paid, told, stays) => {
  setActivePinia(createPinia())
  vi.mocked(showToast).mockClear()
  vi.mocked(confirmCsOrder).mockRejectedValue(failure)
  vi.mocked(getOrderDetail).mockResolvedValue({ status })
  const open = ref(true)
  const order = useOrderConfirmation(open, { payload })
  expect(await order.pay()).toBe(paid)
  await flushPromises()
  expect(open.value).toBe(stays)
  expect(vi.mocked(showToast).mock.calls.map(([text]) => text)).toEqual([told])
})

test('a voucher stays chosen when the line fails', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 5 } as UserInfo
  const voucher = { id: 3, status: 1, face_value_zs: 30 } as UserCoupon
  vi.mocked(getUsableCoupons).mockResolvedValueOnce({ total: 1, list: [voucher] })
  const order = useOrderConfirmation(ref(true), { clubId: 1, payload })
  await vi.advanceTimersByTimeAsync(0)
  order.vouchers.select(voucher.id)
  vi.mocked(getUsableCoupons).mockRejectedValue(lost)
  vi.mocked(confirmCsOrder).mockRejectedValue(lost)
  vi.mocked(getOrderDetail).mockResolvedValue({ status: 6 })
  void order.pay()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(order.submitting.value).toBe(false)
  expect(order.vouchers.couponId.value).toBe(voucher.id)
})
