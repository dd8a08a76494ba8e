// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { getMyStoreCards } from '@/client/core/api/club'
import { getBalance } from '@/client/core/api/user'
import { tellOrdersChanged } from '@/client/core/stores/changedOrders'
import { useUserStore } from '@/client/core/stores/user'
import { useWallet } from './useWallet'
import { getPendingSettlement, getWalletLog } from './walletApi'
import { getWithdrawList } from './withdrawApi'

vi.mock('@/client/core/api/club')
vi.mock('@/client/core/api/site')
vi.mock('@/client/core/api/user')
vi.mock('./walletApi')
vi.mock('./withdrawApi')

let wallet: ReturnType<typeof useWallet>
/** What has been read since the last look. */
const read = () => {
  const logs = vi.mocked(getWalletLog).mock.calls.map(([{ code }]) => code)
  const withdrawals = vi.mocked(getWithdrawList).mock.calls.map(() => 'withdrawals')
  vi.mocked(getWalletLog).mockClear()
  vi.mocked(getWithdrawList).mockClear()
  return [...logs, ...withdrawals]
}

beforeEach(async () => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(getMyStoreCards).mockResolvedValue({ list: [] })
  vi.mocked(getPendingSettlement).mockResolvedValue({ total_ml: 8 })
  vi.mocked(getWalletLog).mockResolvedValue({ list: [] })
  vi.mocked(getWithdrawList).mockResolvedValue({ list: [] })
  const areas = { records: ref(null), withdrawals: ref(null) }
  wallet = effectScope().run(() => useWallet(areas)) as typeof wallet
  await flushPromises()
})

test('withdrawals are read once somebody has looked at them', async () => {
  expect(read()).toEqual(['zs'])
  await wallet.refresh()
  expect(read()).toEqual(['zs'])
  wallet.chooseCurrency('charm')
  expect(read()).toEqual(['ml'])
  wallet.showTab('withdraw')
  expect(read()).toEqual(['withdrawals'])
  wallet.chooseCurrency('diamond')
  expect(wallet.logTab.value).toBe('record')
  expect(read()).toEqual(['zs', 'withdrawals'])
})

test('a balance that can not be read does not hide a withdrawal', async () => {
  read()
  wallet.chooseCurrency('charm')
  vi.mocked(getBalance).mockRejectedValue(new Error('断网'))
  wallet.showWithdrawal()
  await flushPromises()
  expect(wallet.logTab.value).toBe('withdraw')
  expect(read()).toContain('withdrawals')
  expect([wallet.refreshing.value, wallet.pendingCharm.value]).toEqual([false, 8])
})

test('what is spent while the wallet is being read shows once that is done', async () => {
  vi.mocked(getBalance).mockResolvedValue({ zs: 0, ml: 900, spend_zs: 0 })
  vi.mocked(getMyStoreCards).mockImplementationOnce(() => new Promise(() => undefined))
  void wallet.refresh()
  await flushPromises()
  vi.mocked(getBalance).mockResolvedValue({ zs: 0, ml: 400, spend_zs: 0 })
  wallet.showWithdrawal()
  await flushPromises()
  expect([useUserStore().balance?.ml, wallet.refreshing.value]).toEqual([400, false])
})

test('coins that come in show while one looks at the wallet', async () => {
  vi.mocked(getPendingSettlement).mockResolvedValue({ total_ml: 528 })
  tellOrdersChanged()
  await flushPromises()
  expect(wallet.pendingCharm.value).toBe(528)
})

test('the log follows the balance, whoever has read it', async () => {
  const { refreshBalance } = useUserStore()
  vi.mocked(getBalance).mockResolvedValue({ zs: 5, ml: 0, spend_zs: 0 })
  await refreshBalance()
  await flushPromises()
  read()
  vi.mocked(getBalance).mockResolvedValue({ zs: 5, ml: 0, spend_zs: 0 })
  await refreshBalance()
  await flushPromises()
  expect(read()).toEqual([])
  vi.mocked(getBalance).mockResolvedValue({ zs: 305, ml: 0, spend_zs: 0 })
  await refreshBalance()
  await flushPromises()
  expect(read()).toEqual(['zs'])
})
