import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { removeTeammate, type Teammate, toTeammate } from '@/client/core/api/talent'
import type { UserInfo } from '@/client/core/api/userRecords'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { tellLostChange } from '@/client/core/http/failedChange'
import { showToast } from '@/client/core/http/toast'
import { tellOrdersChanged } from '@/client/core/stores/changedOrders'
import { useUserStore } from '@/client/core/stores/user'
import { eventually } from '@/standins/eventually'
import { getMyTeammates, setTeammateCooperation } from './teammateApi'
import { useTeammates } from './useTeammates'

vi.mock('@/client/core/http/toast')
vi.mock('@/client/core/api/talent', async (original) => ({
  ...(await original()),
  removeTeammate: vi.fn(),
}))
vi.mock('./teammateApi', async (original) => ({
  ...(await original()),
  getMyTeammates: vi.fn(),
  setTeammateCooperation: vi.fn(),
}))

/** The server's list. */
let mates: Teammate[]
const shown = ref(true)
let page: ReturnType<typeof useTeammates>

beforeEach(async () => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 5, club: { id: 1 } } as UserInfo
  const rowOf = (_: unknown, place: number) =>
    toTeammate({ talent_id: 500 + place, talent_uid: 1 + place, is_cooperate: 1 }) as Teammate
  mates = Array.from({ length: 85 }, rowOf)
  vi.mocked(getMyTeammates).mockImplementation(async ({ page = 1, size = 20 }) => ({
    total: mates.length,
    list: mates.slice((page - 1) * size, page * size),
  }))
  vi.mocked(removeTeammate).mockImplementation(async (id) => {
    mates = mates.filter(({ talent_id }) => talent_id !== id)
  })
  page = effectScope().run(() => useTeammates(() => shown.value)) as typeof page
  await eventually(() => expect(page.teammates.value).toHaveLength(20))
})

async function remove(place: number) {
  const removing = page.remove(page.teammates.value[place] as Teammate)
  useAppConfirmDialogHost().close(true)
  await removing
}
const uids = (list: Teammate[]) => list.map(({ talent_uid }) => talent_uid)

test('no teammate is skipped after removals, also of one that is removed while a page comes', async () => {
  await remove(0)
  await page.loadMore()
  await page.loadMore()
  const answer = getMyTeammates({ page: 3, size: 20 })
  let arrive = () => {}
  const late: typeof answer = new Promise((resolve) => {
    arrive = () => resolve(answer)
  })
  vi.mocked(getMyTeammates).mockReturnValueOnce(late)
  const coming = page.loadMore()
  await remove(3)
  arrive()
  await coming
  while (page.hasMore.value) await page.loadMore()
  expect(uids(page.teammates.value)).toEqual(uids(mates))
})

test.each([
  ['a change that failed', tellLostChange],
  ['a notice', tellOrdersChanged],
])('after %s, the server’s list shows as far as it was read', async (_, happens) => {
  vi.stubGlobal('fetch', async () => undefined)
  await page.loadMore()
  mates.splice(3, 1)
  await happens()
  await eventually(() => expect(uids(page.teammates.value)).toEqual(uids(mates.slice(0, 40))))
  vi.unstubAllGlobals()
})

test('a teammate who is removed while the list is read stays away until he asks anew', async () => {
  const isListed = () => eventually(() => expect(page.teammates.value).toEqual(mates))
  mates.splice(1)
  tellOrdersChanged()
  await isListed()

  const before = { total: 1, list: [...mates] }
  let arrive = () => {}
  vi.mocked(getMyTeammates).mockReturnValueOnce(
    new Promise((resolve) => {
      arrive = () => resolve(before)
    }),
  )
  tellOrdersChanged()
  await remove(0)
  arrive()
  await isListed()
  mates.push(...before.list)
  tellOrdersChanged()
  await isListed()
})

test('a switch that could not be saved goes back, whatever came meanwhile', async () => {
  const [first, second] = page.teammates.value as [Teammate, Teammate]
  let fail = (_: Error) => {}
  vi.mocked(setTeammateCooperation).mockReturnValue(
    new Promise((_, reject) => {
      fail = reject
    }),
  )
  const saving = page.setCooperation(first, false)
  await page.setCooperation(second, false)
  expect(page.teammates.value.slice(0, 2).map((mate) => mate.is_cooperate)).toEqual([2, 1])
  await page.loadMore()
  fail(new Error('人数已满'))
  await saving
  expect(page.teammates.value[0]?.is_cooperate).toBe(1)
  expect(setTeammateCooperation).toHaveBeenCalledOnce()
  expect(showToast).toHaveBeenCalledExactlyOnceWith('人数已满', 'error')
})
