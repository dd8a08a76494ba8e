// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { type ClubInfo, getClubList } from '@/client/core/api/club'
import { onceOnline } from '@/client/core/http/onceOnline'
import { useClubStore } from '@/client/core/stores/club'
import { eventually } from '@/standins/eventually'
import { setClubFollow } from '../clubApi'
import { useClubFollow, useHomeClubs } from './useHomeClubs'

vi.mock('@/client/core/api/club')
vi.mock('@/client/core/http/onceOnline')
vi.mock('../clubApi')
setActivePinia(createPinia())

const clubsOf = (game = 0) =>
  Array.from({ length: game ? 50 : 60 }, (_, place) => ({ id: game * 100 + place }) as ClubInfo)

let held: (() => void)[] = []
let holds = false

beforeEach(() => {
  vi.clearAllMocks()
  held = []
  holds = false
  vi.mocked(getClubList).mockImplementation(async ({ page = 1, size = 0, category_id }) => {
    if (holds) await new Promise<void>((resolve) => held.push(resolve))
    const all = clubsOf(category_id)
    return { total: all.length, list: all.slice((page - 1) * size, page * size) }
  })
})

const settled = (ms = 0) => new Promise((resolve) => setTimeout(resolve, ms))

let resize = () => {}
vi.stubGlobal(
  'ResizeObserver',
  class {
    constructor(callback: () => void) {
      resize = callback
    }
    observe() {}
    disconnect() {}
  },
)

/** The list in an area of the given height, at 10 px a club. */
async function openList(height = 100) {
  const area = document.createElement('div')
  document.body.append(area)
  const list = effectScope().run(() => useHomeClubs(ref(area))) as ReturnType<typeof useHomeClubs>
  Object.defineProperties(area, {
    clientHeight: { get: () => height },
    scrollHeight: { get: () => (area.isConnected ? list.clubs.value.length * 10 : 0) },
  })
  const scrollToEnd = () => {
    area.scrollTop = area.scrollHeight
    area.dispatchEvent(new Event('scroll'))
  }
  const resizeTo = (newHeight: number) => {
    height = newHeight
    resize()
  }
  list.reset()
  await settled()
  return { ...list, area, scrollToEnd, resizeTo, ids: () => list.clubs.value.map(({ id }) => id) }
}

const orders = [
  [0, 1, 2],
  [0, 2, 1],
  [1, 0, 2],
  [1, 2, 0],
  [2, 0, 1],
  [2, 1, 0],
] as const

test.each(orders.flatMap((asked) => orders.map((answered) => ({ asked, answered }))))(
  'asked in the order $asked and answered in the order $answered, no club is lost or doubled',
  async ({ asked, answered }) => {
    const { scrollToEnd, refresh, categoryId, ids, ...list } = await openList()
    const chooseGame = () => {
      categoryId.value = 1
    }
    const actions = [scrollToEnd, refresh, chooseGame]
    holds = true
    for (const place of asked) {
      void actions[place]?.()
      await settled()
    }
    for (const place of answered) {
      held[place]?.()
      await settled()
    }
    holds = false
    for (const answer of held) answer()
    for (let page = 0; page < 4; page++) {
      await settled()
      scrollToEnd()
    }
    await settled()
    expect(ids()).toEqual(clubsOf(1).map(({ id }) => id))
    expect([list.loading.value, list.refreshing.value]).toEqual([false, false])
  },
)

test('clubs are awaited until those of the game that was chosen last have come', async () => {
  const { categoryId, loading } = await openList()
  holds = true
  for (const game of [1, 2]) {
    categoryId.value = game
    await settled()
  }
  held[0]?.()
  await settled()
  expect(loading.value).toBe(true)
  held[1]?.()
  await settled()
  expect(loading.value).toBe(false)
})

test('scrolling during a refresh asks for no page that the refresh would tear from its place', async () => {
  const { scrollToEnd, refresh, ids } = await openList()
  scrollToEnd()
  await settled()
  holds = true
  void refresh()
  scrollToEnd()
  await settled()
  expect(held).toHaveLength(1)
  holds = false
  held[0]?.()
  for (let page = 0; page < 3; page++) {
    await settled()
    scrollToEnd()
  }
  await settled()
  expect(ids()).toEqual(clubsOf().map(({ id }) => id))
})

test('a high window is filled, a page that is put aside loads nothing until it returns', async () => {
  const high = await openList(400)
  expect(high.ids()).toHaveLength(48)
  const { area, scrollToEnd, resizeTo, ids } = await openList(200)
  area.remove()
  resizeTo(0)
  scrollToEnd()
  await settled(200)
  expect(ids()).toHaveLength(24)
  document.body.append(area)
  resizeTo(400)
  await eventually(() => expect(ids()).toHaveLength(48))
})

test('a page that failed is asked for again as the end comes near, and not before', async () => {
  vi.mocked(getClubList).mockRejectedValueOnce(new Error('away'))
  await openList()
  expect(getClubList).toHaveBeenCalledOnce()

  const { scrollToEnd, ids } = await openList()
  vi.mocked(getClubList).mockRejectedValueOnce(new Error('away'))
  scrollToEnd()
  await settled()
  expect(ids()).toHaveLength(24)
  scrollToEnd()
  await settled()
  expect(ids()).toHaveLength(48)
})

test.each([
  [{ list: clubsOf().slice(0, 24) }, false],
  [{ list: clubsOf().slice(0, 23) }, true],
  [{ list: clubsOf().slice(0, 24), total: 24 }, true],
])('the list ends after %o: %s', async (answer, ends) => {
  vi.mocked(getClubList).mockResolvedValue(answer)
  expect((await openList()).noMore.value).toBe(ends)
})

test('clubs that can’t be read for want of a line show once the line is back', async () => {
  vi.mocked(getClubList).mockRejectedValueOnce(new Error('网络异常'))
  const { ids } = await openList()
  expect(ids()).toEqual([])
  vi.mocked(onceOnline).mock.lastCall?.[1]()
  await settled()
  expect(ids()).toHaveLength(24)
})

test('a refresh that got no answer brings what is new once the line is back, and no further page', async () => {
  const { refresh, ids } = await openList()
  vi.mocked(getClubList).mockRejectedValueOnce(new Error('offline'))
  await refresh()
  vi.mocked(getClubList).mockResolvedValue({ total: 1, list: [{ id: 7 } as ClubInfo] })
  vi.mocked(onceOnline).mock.lastCall?.[1]()
  await settled()
  expect(ids()).toEqual([7])
})

test("a follow, here or on the club's page, changes every card of the club; no count falls below 0", async () => {
  const club = { id: 7, name: '', is_follow: 1, follow_count: 0 }
  const clubs = ref<ClubInfo[]>([club, { id: 8, name: '' }, club])
  const { toggleFollow, pendingClubId } = useClubFollow(clubs)
  await Promise.all([toggleFollow(club), toggleFollow(club)])
  const left = { ...club, is_follow: 0 }
  expect(clubs.value).toEqual([left, { id: 8, name: '' }, left])
  expect(setClubFollow).toHaveBeenCalledOnce()
  expect(pendingClubId.value).toBeUndefined()

  useClubStore().notifyFollowChanged({ clubId: 8, followed: true })
  expect(clubs.value[1]).toEqual({ id: 8, name: '', is_follow: 1, follow_count: 1 })
})
