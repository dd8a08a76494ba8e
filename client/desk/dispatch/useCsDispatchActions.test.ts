// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { ApiError, request } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { mapCsDispatchOrder, mapCsDispatchRequest } from './csRecords'
import { useCsDispatchActions } from './useCsDispatchActions'

vi.mock('@/client/core/http/toast')
const post = vi.spyOn(request, 'post').mockResolvedValue({})

beforeEach(() => {
  setActivePinia(createPinia())
  vi.clearAllMocks()
})

const order = { order_no: 'LM1', club_id: 1, status: 2, pay_price: 21 }
const wish = { id: 7, status: 0, add_price: 0 }
const orders = (...list: object[]) => ({ total: list.length, list })

test.each([
  ['endOrder', orders({ ...order, order_no: 'LM10' }, order), '结单成功'],
  ['endOrder', orders({ ...order, pay_price: 147 }), '订单有变动，请确认后再操作'],
  ['endOrder', orders(), '订单有变动，请确认后再操作'],
  ['endOrder', new Error('网络异常'), '网络异常'],
  ['cancelOrder', orders({ ...order, status: 6 }), '订单有变动，请确认后再操作'],
  ['cancelRequest', wish, '需求已取消'],
  ['cancelRequest', { ...wish, status: 1 }, '需求有变动，请确认后再操作'],
  ['cancelRequest', { ...wish, add_price: 5 }, '需求有变动，请确认后再操作'],
  ['cancelRequest', new Error('网络异常'), '网络异常'],
] as const)('%s does only what was agreed to: with %o it says "%s"', async (deed, now, told) => {
  vi.spyOn(request, 'get').mockImplementation(async () => {
    if (now instanceof Error) throw now
    return now
  })
  const actions = useCsDispatchActions(() => {})
  const done =
    deed === 'cancelRequest'
      ? actions.cancelRequest(mapCsDispatchRequest(wish))
      : actions[deed](mapCsDispatchOrder(order))
  useAppConfirmDialogHost().close(true)
  await done
  expect(vi.mocked(showToast).mock.calls[0]?.[0]).toBe(told)
  expect(post).toHaveBeenCalledTimes(/成功|已取消/.test(told) ? 1 : 0)
})

test.each([
  ['endOrder', '结单成功'],
  ['cancelOrder', '订单已取消'],
] as const)(
  '%s has worked, though its answer got lost, when the order is over',
  async (deed, told) => {
    post.mockRejectedValueOnce(new ApiError(-1, '网络异常'))
    vi.spyOn(request, 'get').mockResolvedValueOnce(orders(order)).mockResolvedValue(orders())
    const done = useCsDispatchActions(() => {})[deed](mapCsDispatchOrder(order))
    useAppConfirmDialogHost().close(true)
    await done
    expect(vi.mocked(showToast).mock.calls[0]?.[0]).toBe(told)
  },
)
