import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { ClubList } from '@/client/core/api/club'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { useClubStore } from '@/client/core/stores/club'
import { getFollowedClubs, getRecommendedClubs } from './sidebarApi'
import { useSidebarClubs } from './useSidebarClubs'

vi.mock('./sidebarApi')
const recommended = vi.mocked(getRecommendedClubs)
const followed = vi.mocked(getFollowedClubs)

const listOf = (...ids: number[]): ClubList => ({ list: ids.map((id) => ({ id, name: '' })) })
const settled = () => new Promise((resolve) => setTimeout(resolve))

beforeEach(() => {
  vi.resetAllMocks()
  installFakeAppBridge()
  setActivePinia(createPinia())
  recommended.mockResolvedValue(listOf(1, 2))
  followed.mockResolvedValue(listOf(3, 1))
})

async function openColumn() {
  const column = effectScope().run(useSidebarClubs)
  if (!column) throw new Error('The scope has ended')
  await settled()
  return { ...column, ids: () => column.clubs.value.map(({ id }) => id) }
}

async function changeFollow() {
  useClubStore().notifyFollowChanged()
  await nextTick()
}

test('a club that is both recommended and followed keeps its recommended place', async () => {
  const { ids } = await openColumn()
  expect(ids()).toEqual([1, 2, 3])
})

test('a row that names no club is left out', async () => {
  const rows = [{ id: 0 }, { id: 7 }]
  recommended.mockResolvedValue({ list: rows as ClubList['list'] })
  expect((await openColumn()).ids()).toEqual([7, 3, 1])
})

test('a list that fails keeps what it had, and the other one still shows', async () => {
  recommended.mockRejectedValue(new Error('away'))
  const { ids, state, load } = await openColumn()
  expect(ids()).toEqual([3, 1])

  followed.mockRejectedValue(new Error('away'))
  await changeFollow()
  await settled()
  expect([ids(), state.value]).toEqual([[3, 1], 'ready'])

  recommended.mockResolvedValue(listOf(2))
  await load()
  expect(ids()).toEqual([2, 3, 1])
})

test('without any club the column says why', async () => {
  recommended.mockResolvedValue({ list: [] })
  followed.mockRejectedValueOnce(new Error('away')).mockResolvedValue({ list: [] })
  const { state, load } = await openColumn()
  expect(state.value).toBe('failed')
  const again = load()
  expect(state.value).toBe('loading')
  await again
  expect(state.value).toBe('empty')
})

test('after a quick follow and unfollow, the newest list stands', async () => {
  const { ids } = await openColumn()
  let answerFirst = (_list: ClubList) => {}
  followed.mockReturnValueOnce(
    new Promise((resolve) => {
      answerFirst = resolve
    }),
  )
  await changeFollow()
  followed.mockResolvedValueOnce(listOf(3))
  await changeFollow()
  await settled()
  answerFirst(listOf(3, 9))
  await settled()
  expect(ids()).toEqual([1, 2, 3])
  expect(recommended).toHaveBeenCalledOnce()
})
