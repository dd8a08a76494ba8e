// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useScrollPagination } from './useScrollPagination'

type Options = Parameters<typeof useScrollPagination<number>>[0]

const scope = effectScope()
afterEach(() => vi.restoreAllMocks())

/** A list of 50 px rows in an area of the given height. */
function openList(height: number, options: Partial<Options>) {
  const area = document.createElement('div')
  const list = scope.run(() =>
    useScrollPagination<number>({
      scrollAreaRef: ref(area),
      pageSize: 10,
      fetchPage: async () => [],
      ...options,
    }),
  ) as ReturnType<typeof useScrollPagination<number>>
  Object.defineProperties(area, {
    clientHeight: { get: () => height },
    scrollHeight: { get: () => list.items.value.length * 50 },
  })
  const scrollTo = (top: number) => {
    area.scrollTop = top
    area.dispatchEvent(new Event('scroll'))
  }
  return { ...list, scrollTo }
}

const settled = async () => {
  for (let turn = 0; turn < 20; turn += 1) await nextTick()
}
const rows = (page: number, size = 10) =>
  Array.from({ length: size }, (_, index) => (page - 1) * 10 + index)

test('pages come until the area scrolls, then as the end comes near', async () => {
  const fetchPage = vi.fn(async (page: number) => rows(page))
  const { items, reset, scrollTo } = openList(600, { fetchPage })
  await reset()
  await settled()
  expect(items.value).toHaveLength(20)

  scrollTo(200)
  await settled()
  expect(fetchPage).toHaveBeenCalledTimes(2)
  scrollTo(201)
  await settled()
  expect(fetchPage).toHaveBeenCalledTimes(3)
})

test('a refresh keeps the rows until the new ones come, and where they don’t', async () => {
  const fetchPage = vi.fn(async () => [1, 2])
  const { items, refresh } = openList(600, { fetchPage })
  expect(await refresh()).toBe(true)
  fetchPage.mockRejectedValueOnce(new Error('offline'))
  expect(await refresh()).toBe(false)
  expect(items.value).toEqual([1, 2])

  fetchPage.mockResolvedValueOnce([0, 1, 2])
  const refreshing = refresh()
  expect(items.value).toEqual([1, 2])
  await refreshing
  expect(items.value).toEqual([0, 1, 2])
})

test('an area that is not shown loads only what it is asked for', async () => {
  const fetchPage = vi.fn(async (page: number) => rows(page))
  const { reset } = openList(0, { fetchPage })
  await reset()
  await settled()
  expect(fetchPage).toHaveBeenCalledTimes(1)
})

test.each<[string, Partial<Options>, number]>([
  ['a short page', { fetchPage: async (page) => rows(page, page === 2 ? 4 : 10) }, 14],
  ['the known total', { fetchPage: async (page) => rows(page), totalRef: ref(30) }, 30],
  [
    'a short page of which rows were dropped',
    {
      fetchPage: async (page) => ({ list: rows(page, 3), received: page === 3 ? 9 : 10 }),
    },
    9,
  ],
])('the list ends with %s', async (_name, options, length) => {
  const { items, noMore, reset } = openList(5000, options)
  await reset()
  await settled()
  expect(items.value).toHaveLength(length)
  expect(noMore.value).toBe(true)
})

test('a row that comes again is listed once, at its first place', async () => {
  const pages = [rows(1), [9, 10, 11]]
  const fetchPage = async (page: number) => pages[page - 1] ?? []
  const { items, reset } = openList(5000, { fetchPage, rowKey: (row) => row })
  await reset()
  await settled()
  expect(items.value).toEqual([...rows(1), 10, 11])
})

test('after a failed page nothing loads by itself until it is forced', async () => {
  const fetchPage = vi.fn(async (page: number) => rows(page, 5))
  fetchPage.mockRejectedValueOnce(new Error('away'))
  const { items, failed, reset, scrollTo, loadPage } = openList(600, { fetchPage })
  await reset()
  scrollTo(1)
  await loadPage()
  expect([failed.value, fetchPage.mock.calls.length]).toEqual([true, 1])

  await loadPage(true)
  expect([failed.value, items.value.length]).toEqual([false, 5])
})

test('the answer to an older question is dropped', async () => {
  const answers: ((page: number[]) => void)[] = []
  const fetchPage = () => new Promise<number[]>((resolve) => answers.push(resolve))
  const { items, loading, reset } = openList(600, { fetchPage })
  reset()
  reset()
  answers[1]?.([2])
  answers[0]?.([1])
  await settled()
  expect([items.value, loading.value]).toEqual([[2], false])
})
