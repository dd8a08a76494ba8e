import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick } from 'vue'
import { type ClubInfo, getClubList } from '@/client/core/api/club'
import { useGlobalSearch } from '../state/useGlobalSearch'
import type { UserSearchItem } from './searchApi'
import { searchUsersPaged } from './searchApi'
import { useSearch } from './useSearch'

vi.mock('@/client/core/api/club')
vi.mock('./searchApi')

const club = { id: 1, name: '云屿' } as ClubInfo
const user = { uid: 7, nickname: '小鹿' } as UserSearchItem
setActivePinia(createPinia())
const dialog = useGlobalSearch()
let scope: EffectScope
let search: ReturnType<typeof useSearch>

beforeEach(async () => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  vi.mocked(getClubList).mockResolvedValue({ list: [club] })
  vi.mocked(searchUsersPaged).mockResolvedValue({ total: 1, list: [user] })
  scope?.stop()
  scope = effectScope()
  search = scope.run(useSearch) as typeof search
  dialog.openSearch()
  await nextTick()
})

async function type(keyword: string, pause = 300) {
  search.keyword.value = keyword
  await vi.advanceTimersByTimeAsync(pause)
}

/** Leaves the next club search without an answer until it is called. */
function holdClubSearch() {
  let answer: () => void = () => undefined
  vi.mocked(getClubList).mockImplementationOnce(
    () => new Promise((resolve) => (answer = () => resolve({ list: [club] }))),
  )
  return async () => {
    answer()
    await vi.advanceTimersByTimeAsync(0)
  }
}

test('typing asks once, for all that was typed before the pause', async () => {
  await type('云', 100)
  await type('云屿', 299)
  expect(search.loading.value).toBe(true)
  expect(getClubList).not.toHaveBeenCalled()
  await type(' 云屿电 ')
  const query = { keywords: '云屿电', page: 1, size: 20 }
  expect(getClubList).toHaveBeenCalledExactlyOnceWith(query)
  expect(search.found.value).toEqual({ tab: 'club', list: [club] })
})

test('the answer to an older search is dropped, on whichever tab it was', async () => {
  const answerOlder = holdClubSearch()
  await type('云')
  search.tab.value = 'user'
  await vi.advanceTimersByTimeAsync(0)
  expect(search.found.value).toEqual({ tab: 'user', list: [user] })

  await answerOlder()
  expect(search.found.value).toEqual({ tab: 'user', list: [user] })
})

async function clearField() {
  search.keyword.value = ''
}

async function reopen() {
  dialog.searchOpen = false
  await nextTick()
  dialog.openSearch()
}

test.each([
  ['clearing the field', clearField],
  ['closing and opening again', reopen],
])('%s also drops the answer under way', async (_, leave) => {
  const answer = holdClubSearch()
  await type('云')
  await leave()
  await nextTick()
  expect(search.loading.value).toBe(false)
  await answer()
  expect([search.found.value, search.keyword.value]).toEqual([undefined, ''])
})

test('closing within the typing pause asks nothing and keeps the tab', async () => {
  search.tab.value = 'user'
  await nextTick()
  await type('小鹿', 200)
  dialog.searchOpen = false
  await vi.advanceTimersByTimeAsync(1000)
  expect(searchUsersPaged).not.toHaveBeenCalled()
  dialog.openSearch()
  await nextTick()
  expect([search.tab.value, search.keyword.value, search.loading.value]).toEqual([
    'user',
    '',
    false,
  ])
})

test('a failed search shows neither results nor that there are none', async () => {
  vi.mocked(getClubList).mockRejectedValueOnce(new Error('busy'))
  await type('云')
  expect([search.loading.value, search.found.value]).toEqual([false, undefined])
})
