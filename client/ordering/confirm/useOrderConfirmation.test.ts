import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { confirmCsOrder } from '../orderingApi'
import { useOrderConfirmation } from './useOrderConfirmation'

vi.mock('../orderingApi')
vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/http/toast')

const lost = new ApiError(-1, '网络异常')
test.each([
  ['is refused', new ApiError(1, '余额不足'), 1, undefined, '余额不足'],
  ['is lost', lost, 6, undefined, '网络异常'],
  ['is lost on the way back', lost, 1, 'A1', '订单确认成功'],
])('a payment that %s', async (_, failure, status, paid, told) => {
  setActivePinia(createPinia())
  vi.mocked(showToast).mockClear()
  vi.mocked(confirmCsOrder).mockRejectedValue(failure)
  vi.mocked(getOrderDetail).mockResolvedValue({ status })
  const payload = { order_no: 'A1', body: '王冠', order_price: 200 }
  const order = useOrderConfirmation(ref(true), { payload })
  expect(await order.pay()).toBe(paid)
  expect(vi.mocked(showToast).mock.calls.map(([text]) => text)).toEqual([told])
})
