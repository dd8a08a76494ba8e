import { computed, ref, shallowRef } from 'vue'
import { readNumber } from '@/client/core/api/readers'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import type { AppearanceKind } from '../appearance/kinds'
import type { ShopCatalogItem, ShopCategory } from './records'
import { getShopCatalog, getShopCategories } from './shopApi'

const pageSize = 30
const nothing = { items: [] as ShopCatalogItem[], page: 1, pageSize, total: 0 }
const quiet = { silent: true, skipErrorToast: true }

/** What the shop offers. Where no kind or category is marked, all of them are shown. */
export function useShopCatalog() {
  const kind = ref<AppearanceKind | 'all' | undefined>('all')
  /** The category's id, as text. */
  const category = ref<string | undefined>('all')
  const categories = shallowRef<ShopCategory[]>([])
  const listed = shallowRef(nothing)
  const loading = ref(false)
  const loadingMore = ref(false)
  const error = ref('')
  const latestCategories = latestOnly()
  const latestPage = latestOnly()

  const chosenKind = computed(() => (kind.value === 'all' ? undefined : kind.value))
  const hasMore = computed(() => listed.value.page * listed.value.pageSize < listed.value.total)

  const askForPage = (page: number) => {
    const categoryId = readNumber(category.value)
    return getShopCatalog({ kind: chosenKind.value, categoryId, page, pageSize }, quiet)
  }

  async function readPage(page: number) {
    const answer = await latestPage(askForPage(page))
    return answer && { ...answer, pageSize: answer.pageSize || pageSize }
  }

  async function loadCategories(): Promise<void> {
    const request = getShopCategories(chosenKind.value, quiet)
    const answer = await latestCategories(request, loadCategories).catch(() => ({ items: [] }))
    if (answer) categories.value = answer.items
  }

  async function load(): Promise<void> {
    loading.value = true
    loadingMore.value = false
    error.value = ''
    try {
      const answer = await readPage(1)
      if (!answer) return
      listed.value = answer
    } catch (failure) {
      listed.value = nothing
      error.value = getRequestErrorMessage(failure)
    }
    loading.value = false
  }

  async function loadMore(): Promise<void> {
    if (loading.value || loadingMore.value || !hasMore.value) return
    loadingMore.value = true
    try {
      const answer = await readPage(listed.value.page + 1)
      if (!answer) return
      const { items } = listed.value
      const known = new Set(items.map(({ catalogId }) => catalogId))
      const added = answer.items.filter(({ catalogId }) => !known.has(catalogId))
      listed.value = { ...answer, items: [...items, ...added] }
    } catch (failure) {
      showToast(`加载更多商品失败：${getRequestErrorMessage(failure)}`, 'error')
    }
    loadingMore.value = false
  }

  /** Reads an item again, which is only to be had with its page. Everything keeps its place. */
  async function refreshItem(catalogId: string): Promise<void> {
    for (let page = 1; page <= listed.value.page; page += 1) {
      const { items } = await askForPage(page)
      const fresh = new Map(items.map((item) => [item.catalogId, item]))
      const updated = listed.value.items.map((item) => fresh.get(item.catalogId) ?? item)
      listed.value = { ...listed.value, items: updated }
      if (fresh.has(catalogId)) return
    }
  }

  function chooseKind(chosen: typeof kind.value): void {
    kind.value = chosen
    category.value = 'all'
    void loadCategories()
    void load()
  }

  function chooseCategory(chosen: typeof category.value): void {
    category.value = chosen
    void load()
  }

  void loadCategories()
  void load()

  return {
    kind,
    chosenKind,
    category,
    categories,
    listed,
    hasMore,
    loading,
    loadingMore,
    error,
    load,
    loadMore,
    refreshItem,
    chooseKind,
    chooseCategory,
  }
}
