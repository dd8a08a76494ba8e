import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import { useImStore } from '@/client/core/im/store'
import { setOrderCompletedHandler } from './completedOrders'
import { bindOrderRoomImBridge } from './imBridge'

vi.mock('@/client/core/api/talentOrder')

const settled = () => new Promise((resolve) => setTimeout(resolve))
const withStatus = (status: number) => ({ detail: { status } })

test.each([
  ['is completed', withStatus(2), [[true]]],
  ['was cancelled', withStatus(4), [[false]]],
  ['goes on', withStatus(1), []],
  ['can’t be read', null, []],
])('when messaging comes back and the order %s', async (_, order, exits) => {
  setActivePinia(createPinia())
  const leave = vi.fn(async () => {})
  setOrderCompletedHandler(leave)
  bindOrderRoomImBridge({
    imGroupId: 'room',
    orderNo: 'NO1',
    getOrderDetail: () => withStatus(1),
    reloadOrder: vi.fn(),
    onMicOrMemberSignal: vi.fn(),
  })
  vi.mocked(getOrderDetail).mockResolvedValue(order)
  useImStore().applyConnection({ status: 'online' })
  await settled()
  expect(leave.mock.calls).toEqual(exits)
})
