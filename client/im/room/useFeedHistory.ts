import { type Ref, shallowRef } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRoomMessageList } from '@/client/core/im/chatApi'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { mapHistoryRows, signalsInHistory } from '../chat/history'
import type { FeedItem, RoomFeedHistoryState, RoomFeedOptions } from '../model/chatTypes'

const pageSize = 50
const nothingLoaded = {
  page: 0,
  total: 0,
  hasMore: false,
  historyLoading: false,
  loadingMore: false,
}

/** Reads the server's history of a room page by page, from the newest to the oldest. */
export function useFeedHistory(
  roomId: Readonly<Ref<number | undefined>>,
  addOlder: (items: FeedItem[]) => void,
  onEarlierSignals?: RoomFeedOptions['onEarlierSignals'],
) {
  const historyState = shallowRef<RoomFeedHistoryState>({ ...nothingLoaded, scrollEpoch: 0 })
  const latest = latestOnly()

  function update(change: Partial<RoomFeedHistoryState>): void {
    historyState.value = { ...historyState.value, ...change }
  }

  const scrollToNewest = (): void => update({ scrollEpoch: historyState.value.scrollEpoch + 1 })

  /** A page that is on its way belongs to what was. */
  function resetHistory(): void {
    void latest(Promise.resolve())
    update(nothingLoaded)
    scrollToNewest()
  }

  async function loadPage(flag: 'historyLoading' | 'loadingMore'): Promise<void> {
    const room_id = roomId.value
    if (room_id === undefined) return
    const page = historyState.value.page + 1
    update({ [flag]: true })
    try {
      const query = { room_id, page, size: pageSize }
      const answer = await latest(getRoomMessageList(query, { silent: true }))
      if (!answer) return
      const { total, list } = answer
      const hasMore = list.length > 0 && page * pageSize < total
      addOlder(mapHistoryRows(list, useAppearanceStore().publishedItemMap))
      update({ page, total, hasMore, [flag]: false })
      if (page === 1) onEarlierSignals?.(signalsInHistory(list))
    } catch (error) {
      update({ [flag]: false })
      throw error
    }
  }

  async function loadFirstPage(): Promise<void> {
    await loadPage('historyLoading')
    scrollToNewest()
  }

  async function loadMore(): Promise<void> {
    const { hasMore, historyLoading, loadingMore } = historyState.value
    if (hasMore && !historyLoading && !loadingMore) await loadPage('loadingMore')
  }

  return { historyState, scrollToNewest, resetHistory, loadFirstPage, loadMore }
}
