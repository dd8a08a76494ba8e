import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { mapShopCatalogItem, type ShopCatalogItem } from './records'
import { getShopCatalog, getShopCategories } from './shopApi'
import { useShopCatalog } from './useShopCatalog'

vi.mock('./shopApi')

const page = (page: number, ...ids: string[]) => ({
  total: 62,
  page,
  pageSize: 30,
  items: ids.map((catalog_id) => mapShopCatalogItem({ catalog_id })),
})
const asked = () => vi.mocked(getShopCatalog).mock.lastCall?.[0]

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(getShopCategories).mockResolvedValue({ items: [] })
})

test('further pages add what is new, until all are there', async () => {
  vi.mocked(getShopCatalog)
    .mockResolvedValueOnce(page(1, 'a', 'b'))
    .mockResolvedValueOnce(page(2, 'b', 'c'))
    .mockResolvedValueOnce(page(3))
  const { listed, hasMore, loadMore } = useShopCatalog()
  await loadMore()
  await flushPromises()
  expect(getShopCatalog).toHaveBeenCalledTimes(1)

  await loadMore()
  expect(listed.value.items.map(({ catalogId }) => catalogId)).toEqual(['a', 'b', 'c'])
  await loadMore()
  expect(hasMore.value).toBe(false)
})

test('an item is read again in its place, and the pages after it stay', async () => {
  vi.mocked(getShopCatalog)
    .mockResolvedValueOnce(page(1, 'a', 'b'))
    .mockResolvedValueOnce(page(2, 'c'))
  const { listed, loadMore, refreshItem } = useShopCatalog()
  await flushPromises()
  await loadMore()
  const owned = { ...page(1, 'b').items[0], userState: 'owned' } as ShopCatalogItem
  vi.mocked(getShopCatalog).mockResolvedValueOnce({ ...page(1), items: [owned] })
  await refreshItem('b')
  const states = listed.value.items.map(({ catalogId, userState }) => [catalogId, userState])
  expect(states).toEqual([
    ['a', 'locked'],
    ['b', 'owned'],
    ['c', 'locked'],
  ])
})

test('another kind drops the category and whatever was still on its way', async () => {
  vi.mocked(getShopCatalog).mockResolvedValueOnce(page(1, 'a'))
  const shop = useShopCatalog()
  await flushPromises()
  vi.mocked(getShopCatalog).mockResolvedValue(page(1, 'star'))
  shop.chooseCategory('7')
  expect(asked()).toMatchObject({ kind: undefined, categoryId: 7 })
  await flushPromises()

  let answer!: (late: ReturnType<typeof page>) => void
  vi.mocked(getShopCatalog).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  void shop.loadMore()
  shop.chooseKind('vehicle')
  expect(asked()).toEqual({ kind: 'vehicle', categoryId: undefined, page: 1, pageSize: 30 })
  await flushPromises()
  answer(page(2, 'late'))
  await flushPromises()
  expect(shop.listed.value.items.map(({ catalogId }) => catalogId)).toEqual(['star'])
  expect(shop.loadingMore.value).toBe(false)
})
