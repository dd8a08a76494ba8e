import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick, ref } from 'vue'
import { getBalance } from '@/client/core/api/user'
import { showToast } from '@/client/core/http/toast'
import * as api from './rechargeApi'
import { useRecharge } from './useRecharge'

vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('./rechargeApi', async (original) => ({
  ...(await original()),
  getRechargePackages: vi.fn(),
  createRechargeOrder: vi.fn(),
  getRechargePayStatus: vi.fn(),
}))

const create = vi.mocked(api.createRechargeOrder)
const status = vi.mocked(api.getRechargePayStatus)
const ordered = () => create.mock.calls.map(([{ amount, channel }]) => [amount, channel])

const open = ref(false)
let scope: EffectScope | undefined
let recharge: ReturnType<typeof useRecharge>

beforeEach(async () => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(api.getRechargePackages).mockResolvedValue([{ id: 3, name: '680 钻石', price: 68 }])
  let number = 0
  create.mockImplementation(async ({ amount, channel }) => {
    const pay_params = { code_url: 'w', qr_code: 'a' }
    return { order_no: `CZ${++number}`, amount, channel, pay_params, zs_amount: amount * 10 }
  })
  status.mockResolvedValue({ is_paid: false })
  scope?.stop()
  scope = effectScope()
  open.value = false
  recharge = scope.run(() => useRecharge(open)) as typeof recharge
  await show(true)
})

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
async function show(shown: boolean) {
  open.value = shown
  await nextTick()
  await pass()
}

test('an amount is ordered once it stands still, and anything that is none ends the order', async () => {
  for (const text of ['1', '10', '100']) {
    recharge.typeAmount(text)
    await pass(600)
  }
  expect(ordered()).toEqual([])
  await pass(100)
  expect(ordered()).toEqual([[100, 'wechat']])
  expect(recharge.qrText.value).toBe('w')

  for (const text of ['0', '0.001', '-5', '', 'x']) {
    recharge.typeAmount('7')
    recharge.typeAmount(text)
    expect(recharge.order.value).toBeUndefined()
    await pass(5000)
  }
  expect(create).toHaveBeenCalledTimes(1)
})

test('only what the user chooses makes an order, never opening and closing', async () => {
  recharge.chooseChannel('alipay')
  await show(false)
  await show(true)
  expect(recharge.channel.value).toBe('wechat')
  expect(create).not.toHaveBeenCalled()

  recharge.choosePackage(3)
  await pass()
  recharge.choosePackage(3)
  recharge.chooseChannel('alipay')
  await pass()
  expect(ordered()).toEqual([
    [68, 'wechat'],
    [68, 'alipay'],
  ])
  status.mockClear()
  await pass(2000)
  expect(status.mock.calls.map(([order_no]) => order_no)).toEqual(['CZ2'])

  recharge.leavePackage()
  expect(recharge.order.value).toBeUndefined()
  await pass(10_000)
  expect(status).toHaveBeenCalledTimes(1)
})

test('a package whose order failed can be pressed again', async () => {
  create.mockRejectedValueOnce(new Error('')).mockResolvedValueOnce(api.toRechargeOrder(null))
  for (const told of ['创建充值订单失败', '未获取到支付二维码，请重试', '']) {
    recharge.choosePackage(3)
    await pass()
    expect(recharge.createError.value).toBe(told)
    expect(recharge.creating.value).toBe(false)
  }
  expect(recharge.qrText.value).toBe('w')
})

test('an order that comes after the dialog has closed is not waited for', async () => {
  let answer = (_order: api.RechargeOrder) => {}
  create.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  recharge.choosePackage(3)
  await show(false)
  await show(true)
  answer(api.toRechargeOrder({ channel: 'wechat', pay_params: { code_url: 'w' } }))
  await pass(10_000)
  expect(recharge.order.value).toBeUndefined()
  expect(status).not.toHaveBeenCalled()
})

test('whoever has paid and closed the dialog at once is told, too', async () => {
  recharge.choosePackage(3)
  await pass()
  await show(false)
  status.mockResolvedValue({ is_paid: true })
  await pass(2000)
  expect(showToast).toHaveBeenCalledExactlyOnceWith('充值成功，680 钻石已到账', 'success')
})

test('two slow answers that it is paid count once', async () => {
  vi.mocked(getBalance).mockClear()
  status.mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 3000))
    return { is_paid: false, status: 1 }
  })
  recharge.choosePackage(3)
  await pass(10_000)
  expect(status).toHaveBeenCalledTimes(2)
  expect(showToast).toHaveBeenCalledExactlyOnceWith('充值成功，680 钻石已到账', 'success')
  expect(getBalance).toHaveBeenCalledTimes(1)
  expect(open.value).toBe(false)
})

test('a lost answer delays no success, and an outage is asked only a few times a minute', async () => {
  status.mockRejectedValueOnce(new Error()).mockImplementationOnce(() => new Promise(() => {}))
  status.mockRejectedValue(new Error())
  recharge.choosePackage(3)
  await pass(4000)
  expect(status).toHaveBeenCalledTimes(3)
  await pass(60_000)
  status.mockClear()
  await pass(60_000)
  expect(status.mock.calls.length).toBeLessThan(5)

  status.mockResolvedValue({ is_paid: true })
  await pass(16_000)
  expect(open.value).toBe(false)
})
