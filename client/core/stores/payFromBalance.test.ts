import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getBalance } from '../api/user'
import { ApiError } from '../http/request'
import { payFromBalance } from './payFromBalance'
import { useUserStore } from './user'

vi.mock('../api/user')

const lost = new ApiError(-1, '请求超时')
const refused = new ApiError(1, '已售罄')

test.each([
  ['is made when the money is gone', lost, 30, 70, true],
  ['is made when a sum with decimals is gone', lost, 64.1, 35.9, true],
  ['has failed when the money is there', lost, 30, 100, false],
  ['has failed when another sum is gone', lost, 30, 50, false],
  ['has failed when it was refused, whatever else was paid', refused, 30, 70, false],
  ['of nothing has failed', lost, 0, 100, false],
])('a payment without a good answer %s', async (_, failure, price, left, isMade) => {
  setActivePinia(createPinia())
  useUserStore().balance = { zs: 100, ml: 0, spend_zs: 0 }
  vi.mocked(getBalance).mockResolvedValue({ zs: left, ml: 0, spend_zs: 0 })
  const payment = payFromBalance('zs', price, Promise.reject(failure))
  expect(await payment.catch((thrown) => thrown)).toBe(isMade ? null : failure)
})
