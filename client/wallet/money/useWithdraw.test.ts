import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getSiteConfig } from '@/client/core/api/site'
import { type BankCard, getBalance, getBankCards } from '@/client/core/api/user'
import { showToast } from '@/client/core/http/toast'
import { useAppStore } from '@/client/core/stores/app'
import { useWithdraw } from './useWithdraw'
import * as api from './withdrawApi'

vi.mock('@/client/core/api/site')
vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('./withdrawApi', async (original) => ({
  ...(await original()),
  getContractStatus: vi.fn(),
  getWithdrawPackages: vi.fn(),
  getWithdrawList: vi.fn(),
  applyWithdraw: vi.fn(),
}))

const onApplied = vi.fn()
let withdraw: ReturnType<typeof useWithdraw>

const contract = (status: number, texts: Partial<api.ContractInfo> = {}) =>
  vi
    .mocked(api.getContractStatus)
    .mockResolvedValue({ status, status_name: '', qrcode_url: '', fail_reason: '', ...texts })

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(getSiteConfig).mockResolvedValue({ ml2rmb: '10' })
  useAppStore().siteConfig = { ml2rmb: '10' }
  vi.mocked(api.getWithdrawList).mockResolvedValue({ list: [] })
  contract(6)
  vi.mocked(getBalance).mockResolvedValue({ zs: 0, ml: 105.7, spend_zs: 0 })
  vi.mocked(getBankCards).mockResolvedValue([])
  const list = [{ id: 2, star_amount: 100, rmb_amount: 10.5 }]
  vi.mocked(api.getWithdrawPackages).mockResolvedValue({ list })
  vi.mocked(api.applyWithdraw).mockResolvedValue({})
  withdraw = useWithdraw(onApplied)
})

test('coins are withdrawn for whole yuan, ten at least, once the rules are accepted', async () => {
  await withdraw.startWithdraw()
  withdraw.agreed.value = true
  const told = ['95', '90', '100', '110', ''].map((text) => {
    withdraw.spending.customAmount.value = text
    return [withdraw.yuan.value, withdraw.problem.value, withdraw.allowed.value]
  })
  expect(told).toEqual([
    [9.5, '提现金额须为整数元', false],
    [9, '最低提现 ¥10', false],
    [10, '', true],
    [11, '', false],
    [0, '', false],
  ])
  withdraw.spending.choosePackage(2)
  expect(withdraw.problem.value).toBe('提现金额须为整数元')

  withdraw.takeAll()
  expect(withdraw.spending.customAmount.value).toBe('100')
  withdraw.agreed.value = false
  await withdraw.submitWithdraw()
  expect(api.applyWithdraw).not.toHaveBeenCalled()
  withdraw.agreed.value = true
  await Promise.all([withdraw.submitWithdraw(), withdraw.submitWithdraw()])
  const bodies = vi.mocked(api.applyWithdraw).mock.calls.map(([body]) => body)
  expect(bodies).toEqual([{ amount: 100 }])
  expect(onApplied).toHaveBeenCalledOnce()
})

test.each([
  [5, { qrcode_url: 'code', status_name: '未签约' }, undefined],
  [0, { status_name: '未注册', fail_reason: '证件过期' }, '证件过期'],
  [0, { status_name: '未注册' }, '未注册'],
  [7, {}, '请先完成签约认证'],
])('contract status %i with %o', async (status, texts, toast) => {
  contract(status, texts)
  await withdraw.startWithdraw()
  expect(withdraw.spending.open.value).toBe(false)
  expect(withdraw.contractOpen.value).toBe(!toast)
  expect(vi.mocked(showToast).mock.calls).toEqual(toast ? [[toast, 'error']] : [])
})

test('the contract is asked for once at a time, until the dialog has what it needs', async () => {
  vi.mocked(getBalance).mockRejectedValueOnce(new Error('断网'))
  const started = withdraw.startWithdraw()
  await withdraw.startWithdraw()
  expect(api.getContractStatus).toHaveBeenCalledOnce()
  expect(withdraw.checking.value).toBe(true)
  await started
  expect(withdraw.checking.value).toBe(false)
  expect(withdraw.spending.open.value).toBe(true)
  expect(showToast).toHaveBeenCalledExactlyOnceWith('断网', 'error')
})

test('nothing leaves before the user’s cards are known, and the one bound last is chosen', async () => {
  const cards = [5, 6, 7].map((id) => ({ id }) as BankCard)
  vi.mocked(getBankCards).mockRejectedValueOnce(new Error('断网'))
  await withdraw.startWithdraw()
  withdraw.agreed.value = true
  withdraw.spending.customAmount.value = '100'
  expect(withdraw.allowed.value).toBe(false)

  vi.mocked(getBankCards).mockResolvedValueOnce(cards.slice(0, 2))
  await withdraw.reloadCards()
  expect([withdraw.allowed.value, withdraw.cardId.value]).toEqual([true, 5])
  vi.mocked(getBankCards).mockResolvedValueOnce(cards)
  await withdraw.reloadCards()
  await withdraw.submitWithdraw()
  expect(vi.mocked(api.applyWithdraw).mock.lastCall?.[0]).toEqual({ bank_card_id: 7, amount: 100 })
})
