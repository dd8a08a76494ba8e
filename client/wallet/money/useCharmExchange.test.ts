import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getSiteConfig } from '@/client/core/api/site'
import { getBalance } from '@/client/core/api/user'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useAppStore } from '@/client/core/stores/app'
import { useUserStore } from '@/client/core/stores/user'
import { useCharmExchange } from './useCharmExchange'
import { exchangeCharm, getExchangePackages, getWalletLog } from './walletApi'

vi.mock('@/client/core/api/site')
vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('./walletApi')

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(getSiteConfig).mockResolvedValue({ ml2zs: 10 })
  useAppStore().siteConfig = { ml2zs: 10 }
  vi.mocked(getWalletLog).mockResolvedValue({ list: [] })
  vi.mocked(getBalance).mockResolvedValue({ zs: 7, ml: 120, spend_zs: 5 })
  const list = [{ id: 3, star_amount: 100, zs_amount: 12 }]
  vi.mocked(getExchangePackages).mockResolvedValue({ list })
})

test('coins that make no diamond, or that nobody has, are not exchanged', async () => {
  const { start, spending, diamonds, allowed } = useCharmExchange(vi.fn())
  await start()
  const results = ['25.9', '9', '121', ''].map((text) => {
    spending.customAmount.value = text
    return [diamonds.value, allowed.value]
  })
  expect(results).toEqual([
    [2, true],
    [0, false],
    [12, false],
    [0, false],
  ])
  spending.customAmount.value = '25'
  useAppStore().siteConfig = {}
  expect(allowed.value).toBe(false)
})

test('an exchange changes the balance by what the server says of it', async () => {
  const onExchanged = vi.fn()
  const { start, spending, submitCharmExchange } = useCharmExchange(onExchanged)
  await start()
  spending.customAmount.value = '25'
  vi.mocked(exchangeCharm).mockRejectedValueOnce(new ApiError(1, '余额不足'))
  await submitCharmExchange()
  expect([spending.open.value, onExchanged.mock.calls.length]).toEqual([true, 0])

  spending.choosePackage(3)
  vi.mocked(exchangeCharm).mockResolvedValueOnce({ zs_balance: 0, ml_balance: 20 })
  await submitCharmExchange()
  const bodies = vi.mocked(exchangeCharm).mock.calls.map(([body]) => body)
  expect(bodies).toEqual([{ amount: 25 }, { package_id: 3 }])
  expect(useUserStore().balance).toEqual({ zs: 7, ml: 20, spend_zs: 5 })
  expect([spending.open.value, onExchanged.mock.calls.length]).toEqual([false, 1])
})

test('an exchange whose answer gets lost is found in the log, whatever else has come in', async () => {
  const { start, spending, submitCharmExchange } = useCharmExchange(vi.fn())
  await start()
  spending.choosePackage(3)
  const earlier = { created_at: '09:00', type: 2, amount: 100, balance: 120 }
  const made = { created_at: '10:00', type: 2, amount: 100, balance: 20 }
  const income = { created_at: '10:00', type: 1, amount: 100, balance: 120 }
  vi.mocked(getWalletLog)
    .mockResolvedValueOnce({ list: [earlier] })
    .mockResolvedValueOnce({ list: [income, made, earlier] })
  vi.mocked(exchangeCharm).mockRejectedValueOnce(new ApiError(-1, '请求超时'))
  await submitCharmExchange()
  expect(showToast).toHaveBeenCalledExactlyOnceWith('兑换成功', 'success')
})

test('nobody exchanges at a rate that was not shown', async () => {
  const { start, spending, diamonds, submitCharmExchange } = useCharmExchange(vi.fn())
  await start()
  spending.customAmount.value = '100'
  vi.mocked(getSiteConfig).mockResolvedValue({ ml2zs: 20 })
  await submitCharmExchange()
  expect([diamonds.value, spending.open.value]).toEqual([5, true])
  expect(exchangeCharm).not.toHaveBeenCalled()
})
