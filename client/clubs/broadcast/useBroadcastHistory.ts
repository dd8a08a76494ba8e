import { type Ref, ref } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import type { ScrollTarget } from '@/client/core/scroll/scrollViewport'
import { useScrollPagination } from '@/client/core/scroll/useScrollPagination'
import { getHomeFeed, type HomeFeedItem } from './homeFeed'

type FeedType = HomeFeedItem['type']

/** All broadcasts, or those of one type, page by page. */
export function useBroadcastHistory(scrollAreaRef: Readonly<Ref<ScrollTarget>>) {
  const filter = ref<FeedType>()
  const total = ref<number>()
  const latest = latestOnly()
  const { items, loading, noMore, failed, loadPage, reset } = useScrollPagination({
    scrollAreaRef,
    pageSize: 10,
    totalRef: total,
    rowKey: ({ id }) => id,
    fetchPage,
  })

  async function fetchPage(page: number, size: number): Promise<HomeFeedItem[]> {
    const query = { page, size, type: filter.value }
    const answer = await latest(getHomeFeed(query, { silent: true, skipErrorToast: true }))
    // An older question: the list drops what it gets for it.
    if (!answer) return []
    total.value = answer.total || undefined
    return answer.list
  }

  function reload(): void {
    total.value = undefined
    void reset()
  }

  function setFilter(type: FeedType | undefined): void {
    if (type === filter.value) return
    filter.value = type
    reload()
  }

  const retry = () => loadPage(true)
  return { filter, setFilter, reload, retry, entries: items, loading, noMore, failed }
}
