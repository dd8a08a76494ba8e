import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { CustomerServiceAgent } from '@/client/core/api/site'
import { useClubCustomerService } from '@/client/core/dialogs/useClubCustomerService'
import { getClubCustomerServiceList } from './staffApi'
import { useClubStaff } from './useClubStaff'

vi.mock('./staffApi')

const member = (id: number) => ({ id, uid: id, nickname: `客服${id}` })
setActivePinia(createPinia())
const { openCustomerService, closeCustomerService } = useClubCustomerService()
const settled = () => new Promise((resolve) => setTimeout(resolve))

test('of two clubs opened quickly, only the second one is shown, whoever answers first', async () => {
  const answers = new Map<number, (staff: CustomerServiceAgent[]) => void>()
  vi.mocked(getClubCustomerServiceList).mockImplementation(
    (clubId) => new Promise((resolve) => answers.set(clubId, resolve)),
  )
  const { staff, loading } = effectScope().run(useClubStaff) as ReturnType<typeof useClubStaff>
  openCustomerService(1)
  await nextTick()
  closeCustomerService()
  await nextTick()
  openCustomerService(2)
  await nextTick()

  answers.get(2)?.([member(2)])
  await settled()
  answers.get(1)?.([member(1)])
  await settled()
  expect([loading.value, staff.value]).toEqual([false, [member(2)]])

  vi.mocked(getClubCustomerServiceList).mockRejectedValueOnce(new Error('busy'))
  openCustomerService(3)
  await nextTick()
  expect([loading.value, staff.value]).toEqual([true, []])
  await settled()
  expect([loading.value, staff.value]).toEqual([false, []])
})
