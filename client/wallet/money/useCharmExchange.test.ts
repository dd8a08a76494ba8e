import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getBalance } from '@/client/core/api/user'
import { useAppStore } from '@/client/core/stores/app'
import { useUserStore } from '@/client/core/stores/user'
import { useCharmExchange } from './useCharmExchange'
import { exchangeCharm, getExchangePackages } from './walletApi'

vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('./walletApi')

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  useAppStore().siteConfig = { ml2zs: 10 }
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
  vi.mocked(exchangeCharm).mockRejectedValueOnce(new Error('余额不足'))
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
