import { beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick, ref } from 'vue'
import { searchCsBuyers } from './csOrderApi'
import { useBuyerSearch } from './useBuyerSearch'

vi.mock('./csOrderApi')
const open = ref(true)
let scope: EffectScope | undefined
let search: ReturnType<typeof useBuyerSearch>

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  vi.mocked(searchCsBuyers).mockImplementation(async ({ keyword }) => [
    { uid: 7, nickname: keyword },
  ])
  open.value = true
  scope?.stop()
  scope = effectScope()
  search = scope.run(() => useBuyerSearch(open, () => 1)) as typeof search
})

async function type(keyword: string, pause = 300) {
  search.keyword.value = keyword
  await nextTick()
  await vi.advanceTimersByTimeAsync(pause)
}
const names = () => search.found.value?.map(({ nickname }) => nickname)

test.each([
  ['7', ['7']],
  [' ab ', ['ab']],
  ['a', undefined],
  [' ', undefined],
])('"%s" finds %o', async (keyword, found) => {
  await type('before')
  await type(keyword)
  expect([names(), search.searching.value]).toEqual([found, false])
})

test('typing asks once, and neither an older answer nor one after closing shows', async () => {
  let answerOld: (buyers: []) => void = () => undefined
  vi.mocked(searchCsBuyers).mockReturnValueOnce(new Promise((resolve) => (answerOld = resolve)))
  await type('小', 100)
  await type('小鹿')
  expect(searchCsBuyers).toHaveBeenCalledOnce()
  await type('小鹿酱')
  answerOld([])
  await nextTick()
  expect(names()).toEqual(['小鹿酱'])

  vi.mocked(searchCsBuyers).mockReturnValueOnce(new Promise((resolve) => (answerOld = resolve)))
  await type('林间')
  open.value = false
  await vi.advanceTimersByTimeAsync(300)
  answerOld([])
  await nextTick()
  expect([search.keyword.value, names(), search.searching.value]).toEqual(['', undefined, false])
})
