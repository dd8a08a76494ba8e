import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { endOrderService } from '@/client/core/api/talentOrder'
import type { UserInfo } from '@/client/core/api/userRecords'
import { ApiError } from '@/client/core/http/apiError'
import { useUserStore } from '@/client/core/stores/user'
import { orderRolesOf } from '../orderRoles'
import { clearOrderEndConfirmations } from '../state/endConfirmations'
import { handleOrderRoomEvent } from '../state/roomEvents'
import { useOrderEnd } from './useOrderEnd'

vi.mock('@/client/core/api/talentOrder', async (original) => ({
  ...(await original<object>()),
  endOrderService: vi.fn(async () => null),
}))
vi.mock('@/client/core/http/toast')
vi.mock('@/client/voice/handoff/floatAway', () => ({ hasRoomScreen: () => true }))
vi.mock('@/client/voice/session/tellWhyLeft')

test('each new word brings the progress back, the own one only once the server has it', async () => {
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 1, nickname: '林间小鹿' } as UserInfo
  const order = { uid: 1, detail: { status: 1, talents: [{ talent_uid: 2 }, { talent_uid: 3 }] } }
  const roles = orderRolesOf({ order, orderNo: 'A1', ownUid: 1, entered: true })
  const end = useOrderEnd({
    orderNo: ref('A1'),
    order: ref(order),
    roles: ref(roles),
    members: ref([]),
  })
  function hear(uid: number, event = 'end_request') {
    const data = { order_no: 'A1', uid, role: 'talent', quantity: 1 }
    const signal = { type: 'voice_room_update', event, data, sender: 'administrator' }
    handleOrderRoomEvent(signal as never, 'A1', order)
    return nextTick()
  }

  expect(end.isTold.value).toBe(false)
  await hear(2)
  expect(end.isTold.value).toBe(true)
  end.dismiss()
  expect(end.isTold.value).toBe(false)
  await hear(3)
  expect(end.isTold.value).toBe(true)

  // A service that was renewed goes on, until somebody asks anew.
  await hear(1, 'order_renew')
  expect(end.isTold.value).toBe(false)
  await hear(3)
  expect(end.isTold.value).toBe(true)

  end.dismiss()
  end.endService()
  vi.mocked(endOrderService).mockRejectedValueOnce(new ApiError(1, '订单不在服务中'))
  await end.confirmEnd()
  expect([end.asking.value, end.confirmedCount.value]).toEqual([true, 2])
  await end.confirmEnd()
  expect([end.asking.value, end.confirmedCount.value, end.isTold.value]).toEqual([false, 3, true])
  expect(endOrderService).toHaveBeenLastCalledWith('A1', { endRole: 'user' }, { silent: true })

  // The room has heard the own word although its answer is lost.
  clearOrderEndConfirmations('A1')
  await nextTick()
  end.endService()
  await hear(1)
  expect(end.asking.value).toBe(false)
})
