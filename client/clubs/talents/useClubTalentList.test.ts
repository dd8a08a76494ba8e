// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { onceOnline } from '@/client/core/http/onceOnline'
import { provideMainPaneScroll } from './mainPaneScroll'
import { getTalentList, type TalentListItem, type TalentQuery } from './talentApi'
import type { TalentChoice } from './talentFilterQuery'
import { useClubTalentList } from './useClubTalentList'

vi.mock('@/client/core/http/onceOnline')
vi.mock('./talentApi')

const idsOf = (category: number, total: number) =>
  Array.from({ length: total }, (_, place) => category * 1000 + place)

/** A club with a list of rows 10 px high, whose server answers only when it is told to. */
function openList({ height = 200, total = 60 } = {}) {
  const held: { answer: () => void; fail: () => void }[] = []
  const request = vi.mocked(getTalentList).mockReset()
  request.mockImplementation(({ page = 1, size = 0, category_id = 0 }: TalentQuery) => {
    const ids = idsOf(category_id, total).slice((page - 1) * size, page * size)
    const list = ids.map((id) => ({ id }) as TalentListItem)
    return new Promise((resolve, reject) =>
      held.push({ answer: () => resolve({ total, list }), fail: reject }),
    )
  })

  const area = document.body.appendChild(document.createElement('div'))
  const choice = ref<TalentChoice>({ filters: {} })
  let list!: ReturnType<typeof useClubTalentList>
  const page = {
    setup() {
      list = useClubTalentList(
        () => 1,
        () => choice.value.categoryId,
        () => choice.value.filters,
      )
      return () => null
    },
  }
  mount({
    setup() {
      provideMainPaneScroll(ref(area))
      return () => h(page)
    },
  })
  const shownIds = () => list.talents.value.map(({ id }) => id)
  Object.defineProperties(area, {
    clientHeight: { get: () => height },
    scrollHeight: { get: () => shownIds().length * 10 },
  })
  const scrollToEnd = () => {
    area.scrollTop = area.scrollHeight - height
    area.dispatchEvent(new Event('scroll'))
  }
  /** Answers everything, in the order given, and reads on to the end. */
  async function readOn(next: 'shift' | 'pop' = 'shift') {
    for (let turn = 0; turn < 10; turn++) {
      for (let one = held[next](); one; one = held[next]()) one.answer()
      await flushPromises()
      scrollToEnd()
    }
  }
  return { ...list, choice, held, request, shownIds, scrollToEnd, readOn }
}

const orders = [
  ['scroll', 'refresh', 'choose'],
  ['refresh', 'scroll', 'choose'],
  ['choose', 'refresh', 'scroll'],
  ['refresh', 'choose', 'refresh'],
] as const

test.each(orders.flatMap((order) => [[order, 'shift'] as const, [order, 'pop'] as const]))(
  'after %o, answered by "%s", every talent is listed once',
  async (order, next) => {
    const { choice, held, shownIds, scrollToEnd, refresh, readOn, loading } = openList()
    held.pop()?.answer()
    await flushPromises()
    for (const step of order) {
      if (step === 'scroll') scrollToEnd()
      if (step === 'refresh') void refresh()
      if (step === 'choose') choice.value = { categoryId: 3, filters: {} }
      await flushPromises()
    }
    await readOn(next)
    expect([loading.value, shownIds()]).toEqual([false, idsOf(3, 60)])
  },
)

test('a list whose first page failed goes on after a refresh', async () => {
  const { held, shownIds, refresh, readOn } = openList()
  held.pop()?.fail()
  await flushPromises()
  void refresh()
  await readOn()
  expect(shownIds()).toEqual(idsOf(0, 60))
})

test('a refresh that got no answer is done again, and brings no further page', async () => {
  const { held, request, refresh } = openList()
  held.pop()?.answer()
  await flushPromises()
  void refresh()
  held.pop()?.fail()
  await flushPromises()
  vi.mocked(onceOnline).mock.lastCall?.[1]()
  expect(request.mock.calls.map(([{ page }]) => page)).toEqual([1, 1, 1])
})

test('a high window is filled without scrolling, and no page is asked for after the last', async () => {
  const { held, request, shownIds } = openList({ height: 2000, total: 48 })
  for (let turn = 0; turn < 5; turn++) {
    held.pop()?.answer()
    await flushPromises()
  }
  expect([shownIds().length, request.mock.calls.length]).toEqual([48, 2])
})

test('filters that say the same again ask for nothing', async () => {
  const { choice, request } = openList()
  choice.value = { filters: { gender: 1, gameCategoryIds: [3, 5] } }
  await flushPromises()
  choice.value = { filters: { gender: 1, gameCategoryIds: [3, 5], keywords: ' ' } }
  await flushPromises()
  expect(request).toHaveBeenCalledTimes(2)
  expect(request.mock.lastCall?.[0]).toMatchObject({ gender: 1, game_category_ids: '3,5' })
})
