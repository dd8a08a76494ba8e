import { clamp, useTimeoutFn } from '@vueuse/core'
import { computed, type Ref, ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { readNumber, readPositiveInteger, trimmedText } from '@/client/core/api/readers'
import { getOrderDetail, orderSteps } from '@/client/core/api/talentOrder'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import type { RequestOptions } from '@/client/core/http/request'
import type { ScrollTarget } from '@/client/core/scroll/scrollViewport'
import { useScrollPagination } from '@/client/core/scroll/useScrollPagination'
import { onOrdersChanged } from '@/client/core/stores/changedOrders'
import { firstOrderDetail } from '@/client/ordering/domain/orderRecords'
import {
  OrderListKind,
  orderStatusFilters,
  resolveOrderStatusFilter,
} from '@/client/ordering/domain/orderStatus'
import { buildOrderListParams, getOrderList } from '../records/orderApi'
import { mapOrderRow } from '../records/rows'
import { awaitsOrderRoom } from '../records/userOrderItem'
import { parseOrderListKind } from './listKinds'
import { type ListedOrder, silentMerge } from './silentMerge'

const pageSize = 10
/** Of the rows that are read again at once. */
const largestPage = 30
const typingPauseMs = 320
const maxProbes = 5

/** One of the user's lists of orders, as it is chosen, filtered and searched. */
export function useOrderCentreList({
  scrollAreaRef,
  initialTab,
}: {
  scrollAreaRef: Readonly<Ref<ScrollTarget>>
  initialTab: OrderListKind
}) {
  const route = useRoute()
  const activeTab = ref(initialTab)
  const statusFilter = ref('all')
  const keywordInput = ref('')
  /** What is searched for: it follows the field after a pause. */
  const keyword = ref('')
  const hasActiveFilters = computed(() => statusFilter.value !== 'all' || keyword.value !== '')

  const { items, reset, ...pages } = useScrollPagination<ListedOrder>({
    scrollAreaRef,
    pageSize,
    fetchPage,
    rowKey: ({ orderNo }) => orderNo,
  })
  const hasPendingRoom = computed(() => items.value.some(awaitsOrderRoom))
  /** Raised by whatever makes earlier answers stale. */
  let generation = 0
  const latest = latestOnly()

  async function fetchPage(
    page: number,
    size: number,
    // Where no order is listed, the failure stands in their place.
    options: RequestOptions = { skipErrorToast: !items.value.length },
  ) {
    const kind = activeTab.value
    const status = resolveOrderStatusFilter(statusFilter.value, kind)
    const query = { category: OrderListKind[kind], page, size, status, keyword: keyword.value }
    const { list, received } = await getOrderList(buildOrderListParams(query), options)
    const rows = list.map((order) => mapOrderRow(order, kind))
    return { list: rows.filter(({ orderNo }) => orderNo), received }
  }

  const typingPause = useTimeoutFn(
    () => {
      if (keywordInput.value.trim() !== keyword.value) refresh()
    },
    typingPauseMs,
    { immediate: false },
  )

  function refresh(): void {
    typingPause.stop()
    keyword.value = keywordInput.value.trim()
    generation += 1
    void reset()
  }

  function onTabChange(kind: OrderListKind): void {
    if (kind === activeTab.value) return
    // The shop knows other states.
    if ([kind, activeTab.value].includes('shop-order')) statusFilter.value = 'all'
    activeTab.value = kind
    refresh()
  }

  function setStatusFilter(value: string): void {
    const isKnown = orderStatusFilters(activeTab.value).some((filter) => filter.value === value)
    const next = isKnown ? value : 'all'
    if (next === statusFilter.value) return
    statusFilter.value = next
    refresh()
  }

  function setKeywordInput(text: string): void {
    keywordInput.value = text
    typingPause.start()
  }

  function clearFilters(): void {
    const wasSet = hasActiveFilters.value || keywordInput.value.trim()
    statusFilter.value = 'all'
    keywordInput.value = ''
    if (wasSet) refresh()
  }

  /** After the user's own action everything keeps its place. */
  async function refreshInPlace(): Promise<void> {
    // A card that can't be read again would offer the same action once more.
    if (!(await refreshAll())) refresh()
  }

  /** The order that it is about may stand anywhere, with new ones before it. */
  const refreshAll = () => silentRefresh(items.value.length + pageSize)

  /**
   * Loads what is listed again, without any sign of it, and looks for rooms that are new. Answers
   * whether the list came, or one that was asked for later will.
   */
  async function silentRefresh(
    count = clamp(items.value.length, pageSize, largestPage),
  ): Promise<boolean> {
    const started = ++generation
    const size = Math.min(count, largestPage)
    const reading = Array.from({ length: Math.ceil(count / size) }, (_, place) =>
      fetchPage(place + 1, size, { silent: true }),
    )
    const again = () => started === generation && silentRefresh(count)
    const answers = await latest(Promise.all(reading), again).catch(() => undefined)
    if (started !== generation) return true
    if (answers) {
      const rows = answers.flatMap(({ list }) => list)
      const isWhole = answers.some(({ received }) => received < size)
      const known = rows.findIndex(({ orderNo }) => isListed(orderNo))
      const newer = known < 0 ? rows : rows.slice(0, known)
      const listed = silentMerge(items.value, { rows, isWhole }, hasActiveFilters.value)
      items.value = [...newer, ...listed]
    }
    const waiting = items.value.filter(awaitsOrderRoom).slice(0, maxProbes)
    await Promise.all(waiting.map((row) => probe(row, started)))
    return answers !== undefined
  }

  onFailedChange([...orderSteps, '/talent/review', '/exam/'], refreshAll)

  async function probe(row: ListedOrder, started: number): Promise<void> {
    const quiet = { silent: true, skipErrorToast: true }
    const order = await getOrderDetail(row.orderNo, quiet).catch(() => undefined)
    if (started !== generation) return
    const detailStatus = readNumber(firstOrderDetail(order?.detail)?.status)
    const roomId = readPositiveInteger(order?.room_id)
    if (detailStatus === undefined && !roomId) return
    row.detailStatus = detailStatus ?? row.detailStatus
    row.roomId ||= roomId ?? 0
    row.isProbed = true
  }

  const isListed = (orderNo: string) => items.value.some((row) => row.orderNo === orderNo)
  onOrdersChanged((paid) => {
    // Whoever has just paid for an order looks for its room.
    if (paid && activeTab.value === 'my-order' && !isListed(paid)) refresh()
    else void refreshAll()
  })
  watch(
    [() => parseOrderListKind(route.query.tab), () => trimmedText(route.query.orderNo)],
    ([kind, orderNo], [lastKind]) => {
      // What the list was narrowed to may leave out the order that is asked for.
      if (orderNo && !isListed(orderNo)) {
        statusFilter.value = 'all'
        keywordInput.value = ''
      }
      // Another order may be asked for in a list that the user has left since, or be new to this one.
      if (kind && (kind !== lastKind || orderNo) && kind !== activeTab.value) onTabChange(kind)
      else if (orderNo) void (isListed(orderNo) ? refreshAll() : refresh())
    },
  )

  return {
    ...pages,
    activeTab,
    statusFilter,
    keywordInput,
    hasActiveFilters,
    hasPendingRoom,
    orderList: items,
    onTabChange,
    setStatusFilter,
    setKeywordInput,
    clearFilters,
    refresh,
    refreshInPlace,
    silentRefresh,
  }
}
