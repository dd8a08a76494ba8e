import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { useImStore } from '@/client/core/im/store'
import { ImEventType } from '@/client/core/im/vocabulary'
import { setOrderCompletedHandler } from './completedOrders'
import { bindOrderRoomImBridge } from './imBridge'

vi.mock('@/client/core/api/talentOrder')

const settled = () => new Promise((resolve) => setTimeout(resolve))
const withStatus = (status: number) => ({ detail: { status } })
const room = () => ({
  imGroupId: 'room',
  orderNo: 'NO1',
  getOrderDetail: () => withStatus(1),
  reloadOrder: vi.fn(),
  onMicOrMemberSignal: vi.fn(),
})

test.each([
  ['is completed', withStatus(2), [[true]]],
  ['was cancelled', withStatus(4), [[false]]],
  ['goes on', withStatus(1), []],
  ['can’t be read', undefined, []],
])('when messaging comes back and the order %s', async (_, order, exits) => {
  setActivePinia(createPinia())
  const [leave, reloadOrder] = [vi.fn(async () => {}), vi.fn()]
  setOrderCompletedHandler(leave)
  bindOrderRoomImBridge({ ...room(), reloadOrder })
  if (order) vi.mocked(getOrderDetail).mockResolvedValue(order)
  else vi.mocked(getOrderDetail).mockRejectedValue(new Error('offline'))
  useImStore().applyConnection({ status: 'online' })
  await settled()
  expect(leave.mock.calls).toEqual(exits)
  // It may have been renewed meanwhile.
  expect(reloadOrder).toHaveBeenCalledOnce()
})

test.each([
  ['member_leave', 'people'],
  [' order_renew ', 'order'],
  ['gift_send', undefined],
])('after %o the room reads its %s anew', (event, news) => {
  setActivePinia(createPinia())
  const bridge = installFakeAppBridge()
  const told: string[] = []
  bindOrderRoomImBridge({
    ...room(),
    onMicOrMemberSignal: () => void told.push('people'),
    reloadOrder: async () => void told.push('order'),
  })
  const payload = { data: JSON.stringify({ type: 'voice_room_update', event }) }
  const data = [{ type: 'TIMCustomElem', payload, groupID: 'room' }]
  bridge.emit('im', 'onEvent', { type: ImEventType.MESSAGE_RECEIVED, data })
  expect(told).toEqual(news ? [news] : [])
})
