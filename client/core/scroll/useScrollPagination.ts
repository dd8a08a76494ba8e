import { useEventListener, useResizeObserver } from '@vueuse/core'
import { computed, nextTick, type Ref, ref } from 'vue'
import { onceOnline } from '../http/onceOnline'
import { type ScrollTarget, scrollElementOf } from './scrollViewport'

const LOAD_AHEAD_PX = 200

/** `received` counts the rows as they came, where reading them dropped some. */
type Page<Row> = Row[] | { list: Row[]; received: number }

interface Options<Row> {
  scrollAreaRef: Readonly<Ref<ScrollTarget>>
  pageSize: number
  /** Pages count from 1. */
  fetchPage: (page: number, size: number) => Promise<Page<Row>>
  /** How many rows there are in all, where the server says so. */
  totalRef?: Readonly<Ref<number | null | undefined>>
  /** A row that comes again keeps the one already listed. */
  rowKey?: (row: Row) => unknown
}

/** A list that loads its next page as its end comes near. */
export function useScrollPagination<Row>(options: Options<Row>) {
  const { scrollAreaRef, pageSize, fetchPage, totalRef, rowKey } = options
  const items = ref([]) as Ref<Row[]>
  const loading = ref(false)
  const noMore = ref(false)
  const failed = ref(false)
  const area = computed(() => scrollElementOf(scrollAreaRef.value))
  let nextPage = 1
  let generation = 0

  async function loadPage(force = false): Promise<void> {
    if (loading.value || noMore.value || (failed.value && !force)) return
    const started = generation
    loading.value = true
    failed.value = false
    try {
      const answer = await fetchPage(nextPage, pageSize)
      if (started !== generation) return
      take(answer)
    } catch (failure) {
      if (started !== generation) return
      failed.value = true
      const isShown = () => started === generation && failed.value && area.value
      onceOnline(failure, () => isShown() && loadPage(true))
    }
    loading.value = false
    await nextTick()
    loadWhenNear()
  }

  function take(page: Page<Row>) {
    const { list, received } = Array.isArray(page) ? { list: page, received: page.length } : page
    items.value = [...items.value, ...withoutRepeated(list)]
    const total = totalRef?.value
    noMore.value = total == null ? received < pageSize : nextPage * pageSize >= total
    nextPage += 1
  }

  function withoutRepeated(rows: Row[]): Row[] {
    if (!rowKey) return rows
    const known = new Set(items.value.map(rowKey))
    return rows.filter((row) => {
      const key = rowKey(row)
      if (known.has(key)) return false
      known.add(key)
      return true
    })
  }

  /** Also fills an area that is too high to scroll yet; one without height isn't shown. */
  function loadWhenNear() {
    const element = area.value
    if (!element?.clientHeight) return
    // Counted from the foot, the offset of a list that begins there is negative.
    const ahead = element.scrollHeight - Math.abs(element.scrollTop) - element.clientHeight
    if (ahead < LOAD_AHEAD_PX) void loadPage()
  }

  function invalidateInFlight() {
    generation += 1
    loading.value = false
  }

  function clear() {
    invalidateInFlight()
    items.value = []
    nextPage = 1
    noMore.value = false
    failed.value = false
  }

  async function reset(): Promise<void> {
    clear()
    await loadPage()
  }

  /** Like `reset`, but the rows stay until the new ones are there. Answers whether they came. */
  async function refresh(): Promise<boolean> {
    if (items.value.length === 0) {
      await reset()
      return !failed.value
    }
    invalidateInFlight()
    const started = generation
    const answer = await fetchPage(1, pageSize).catch(() => undefined)
    if (started !== generation) return true
    if (!answer) return false
    clear()
    take(answer)
    await nextTick()
    loadWhenNear()
    return true
  }

  useEventListener(area, 'scroll', loadWhenNear, { passive: true })
  useResizeObserver(area, loadWhenNear)

  return { items, loading, noMore, failed, loadPage, reset, refresh, invalidateInFlight }
}
