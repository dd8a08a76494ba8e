import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { ApiError, request } from '@/client/core/http/request'
import { watchCsOrderConfirm, watchCsOrderRenew } from './watchCsOrder'

const get = vi.spyOn(request, 'get')
const bridge = installFakeAppBridge({ role: 'main' })

const tell = vi.fn()
const scope = {
  includeAnyGroup: true,
  getImGroupId: () => '',
  getSelfUid: () => 5,
  getSelfImUserId: () => 't_5',
}
let endWatches = () => {}
beforeEach(async () => {
  vi.useFakeTimers()
  endWatches()
  // The last test's signals count again.
  vi.advanceTimersByTime(600_000)
  get.mockReset()
  tell.mockReset()
  const ends = [
    watchCsOrderConfirm({ ...scope, onConfirm: tell }),
    watchCsOrderRenew({ ...scope, onRenew: tell }),
  ]
  endWatches = () => {
    for (const end of ends) end()
  }
})

const server = 'administrator'
const member = 't_8'
function say(from: string, fields: object, type = 'cs_order_confirm') {
  const data = { order_no: 'A1', buyer_uid: 5, order_price: 1, body: '一元', ...fields }
  const message = { type: 'TIMCustomElem', from, groupID: 'g', payload: { data: { type, data } } }
  bridge.emit('im', 'onEvent', { type: 'messageReceived', data: [message] } as never)
}
const told = () => tell.mock.calls.map(([order]) => order)

const order = { uid: 5, status: 6, pay_price: 0, order_price: 200, body: '王冠', quantity: 3 }
const pending_renewal = { renewal_id: 9, quantity: 2, amount: 80, unit: '局' }
const renewal = 'cs_order_renew_confirm'
test.each([
  ['confirm', order, { order_price: 200, body: '王冠', quantity: '3局' }],
  ['confirm', { ...order, status: 1 }, undefined],
  ['confirm', { ...order, uid: 6 }, undefined],
  ['confirm', { body: '王冠' }, undefined],
  [renewal, { ...order, status: 2, pending_renewal }, { renewal_id: 9, order_price: 80 }],
  [renewal, { ...order, status: 2 }, undefined],
])('a member\'s "%s" about the order %o asks to pay %o', async (type, record, shown) => {
  get.mockResolvedValue(record)
  say(member, { renewal_id: 7 }, type === renewal ? renewal : undefined)
  await vi.runAllTimersAsync()
  expect(told()).toEqual(shown ? [expect.objectContaining(shown)] : [])
})

test('the server is believed where the record says nothing', async () => {
  get.mockResolvedValue({ body: ' ' })
  say(server, {})
  say(server, { renewal_id: 7 }, renewal)
  await vi.runAllTimersAsync()
  expect(told()).toMatchObject([{ body: '一元' }, { renewal_id: 7, order_price: 1 }])
})

test('a renewal that was paid on another device is no longer asked for', async () => {
  get.mockResolvedValue({ ...order, status: 2, pending_renewal: null })
  say(server, { renewal_id: 7 }, renewal)
  await vi.runAllTimersAsync()
  expect(told()).toEqual([])
})

test('a renewal is asked for though the order’s record is a moment behind', async () => {
  const pending_renewal = { renewal_id: 7, quantity: 1, amount: 30 }
  get.mockResolvedValue({ ...order, status: 2, pending_renewal })
  get.mockResolvedValueOnce({ ...order, status: 2, pending_renewal: null })
  say(server, { renewal_id: 7 }, renewal)
  await vi.runAllTimersAsync()
  expect(told()).toMatchObject([{ renewal_id: 7, order_price: 30 }])
})

test('a forged signal takes no place from the true one; orders keep their turn', async () => {
  get.mockRejectedValueOnce(new ApiError(1, '订单不存在'))
  say(member, {})
  await vi.runAllTimersAsync()

  get.mockRejectedValueOnce(new ApiError(-1, '网络异常')).mockResolvedValue(order)
  say(server, {})
  say(server, { order_no: 'A2' })
  say(member, { order_no: 'A2' })
  await vi.runAllTimersAsync()
  expect(told().map(({ order_no }) => order_no)).toEqual(['A1', 'A2'])
})

test('without an answer nothing is shown, nor after the watch has ended', async () => {
  get.mockRejectedValue(new ApiError(-1, '网络异常'))
  say(server, {})
  await vi.runAllTimersAsync()
  expect(get).toHaveBeenCalledTimes(3)

  get.mockResolvedValue(order)
  say(server, {})
  endWatches()
  await vi.runAllTimersAsync()
  expect(told()).toEqual([])
})

test('one that can’t be shown holds up none of the next', async () => {
  get.mockResolvedValue(order)
  tell.mockImplementationOnce(() => {
    throw new Error('no dialog')
  })
  say(server, {})
  say(server, { order_no: 'A2' })
  await vi.runAllTimersAsync()
  expect(told().map(({ order_no }) => order_no)).toEqual(['A1', 'A2'])
})
