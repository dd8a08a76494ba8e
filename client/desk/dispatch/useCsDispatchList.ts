import { useTimeoutFn } from '@vueuse/core'
import { computed, ref, shallowRef } from 'vue'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { getCsOrderList, getCsRequestList } from '../cs-order/csOrderApi'
import type { CsDispatchTab } from './csBriefs'
import {
  type CsDispatchOrderItem,
  type CsDispatchRequestItem,
  mapCsDispatchOrder,
  mapCsDispatchRequest,
} from './csRecords'

export type CsDispatchListEntry =
  | { kind: 'request'; key: string; request: CsDispatchRequestItem }
  | { kind: 'order'; key: string; order: CsDispatchOrderItem }

export type CsDispatchList = ReturnType<typeof useCsDispatchList>

const typingPauseMs = 300

/**
 * What a club's customer service has under way: its requests, or its orders. Without a club nothing
 * is loaded.
 */
export function useCsDispatchList(clubId: () => number, size = 20) {
  const activeTab = ref<CsDispatchTab>('dispatching')
  const keywordInput = ref('')
  /** What is searched for: it follows the field after a pause. */
  const keyword = ref('')
  const items = shallowRef<CsDispatchListEntry[]>([])
  const total = ref(0)
  const hasEnded = ref(false)
  const hasMore = computed(() => !hasEnded.value && items.value.length < total.value)
  const loading = ref(false)
  const loadingMore = ref(false)
  const loadError = ref('')
  /** When the list was read last. */
  const loadedAt = ref(0)
  const latest = latestOnly()
  /** How many pages are listed. */
  let pages = 1

  async function fetchPage(page: number): Promise<{ total: number; rows: CsDispatchListEntry[] }> {
    const query = { club_id: clubId(), keyword: keyword.value || undefined, page, size }
    if (activeTab.value === 'inService') {
      const { total, list } = await getCsOrderList(query, { silent: true })
      const orders = list.map(mapCsDispatchOrder).filter(({ orderNo }) => orderNo)
      return { total, rows: orders.map((order) => ({ kind: 'order', key: order.orderNo, order })) }
    }
    const { total, list } = await getCsRequestList(query, { silent: true })
    const requests = list.map(mapCsDispatchRequest).filter(({ requestId }) => requestId > 0)
    const keyOf = ({ requestId }: CsDispatchRequestItem) => `req-${requestId}`
    return {
      total,
      rows: requests.map((request) => ({ kind: 'request', key: keyOf(request), request })),
    }
  }

  async function load(): Promise<void> {
    if (!clubId()) return
    loading.value = true
    loadingMore.value = false
    loadError.value = ''
    try {
      // As far as the list was read: a shorter one would jump away under the reader.
      const reading = Array.from({ length: pages }, (_, place) => fetchPage(place + 1))
      const answers = await latest(Promise.all(reading))
      if (!answers) return
      total.value = answers.at(-1)?.total ?? 0
      const rows = withoutRepeated(answers.flatMap((answer) => answer.rows))
      items.value = keepUnchanged(items.value, rows)
      hasEnded.value = false
      loadedAt.value = Date.now()
    } catch (failure) {
      if (items.value.length) {
        showToast('列表刷新失败，请稍后再试', 'warning')
      } else {
        total.value = 0
        loadError.value = getRequestErrorMessage(failure, '列表加载失败')
      }
    }
    loading.value = false
  }

  onFailedChange(['/talent/cs'], load)

  /** Lists something else: no card of the old list may stand there until it comes. */
  function restart(): void {
    typingPause.stop()
    keyword.value = keywordInput.value.trim()
    pages = 1
    items.value = []
    void load()
  }
  const typingPause = useTimeoutFn(restart, typingPauseMs, { immediate: false })

  function setKeyword(text: string): void {
    keywordInput.value = text
    typingPause.start()
  }

  function setTab(tab: CsDispatchTab): void {
    if (tab === activeTab.value) return
    activeTab.value = tab
    keywordInput.value = ''
    restart()
  }

  async function loadMore(): Promise<void> {
    if (!clubId() || loading.value || loadingMore.value || !hasMore.value) return
    loadingMore.value = true
    try {
      const answer = await latest(fetchPage(pages + 1))
      if (!answer) return
      pages += 1
      total.value = answer.total
      const longer = withoutRepeated([...items.value, ...answer.rows])
      hasEnded.value = longer.length === items.value.length
      items.value = longer
    } catch {
      hasEnded.value = true
    }
    loadingMore.value = false
  }

  return {
    activeTab,
    keywordInput,
    keyword,
    items,
    total,
    hasMore,
    loading,
    loadingMore,
    loadError,
    loadedAt,
    load,
    restart,
    loadMore,
    setTab,
    setKeyword,
  }
}

type Rows = readonly CsDispatchListEntry[]

/** Rows move on to the next page while new ones come in before them. */
const withoutRepeated = (rows: Rows) => [...new Map(rows.map((row) => [row.key, row])).values()]

/** What shows the same stays the same object: hundreds of cards would take long to draw anew. */
function keepUnchanged(before: Rows, now: Rows): CsDispatchListEntry[] {
  const known = new Map(before.map((row) => [JSON.stringify(row), row]))
  return now.map((row) => known.get(JSON.stringify(row)) ?? row)
}
