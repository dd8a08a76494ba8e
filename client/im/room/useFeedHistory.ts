import { type Ref, shallowRef } from 'vue'
import { readNumber } from '@/client/core/api/readers'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRoomMessageList } from '@/client/core/im/chatApi'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { mapHistoryRows, signalsInHistory } from '../chat/history'
import { readOlderRows } from '../chat/olderRows'
import type { FeedItem, RoomFeedHistoryState, RoomFeedOptions } from '../model/chatTypes'
import { sequenceOf } from './feedItems'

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

  /** Begins with the newest. */
  async function readPage(after = { page: 0, total: 0 }) {
    const room_id = roomId.value ?? 0
    const read = (page: number) =>
      getRoomMessageList({ room_id, page, size: pageSize }, { silent: true })
    const { list, reached } = await readOlderRows(read, pageSize, after)
    return { list, reached, items: mapHistoryRows(list, useAppearanceStore().publishedItemMap) }
  }

  async function loadPage(flag: 'historyLoading' | 'loadingMore'): Promise<void> {
    if (roomId.value === undefined) return
    update({ [flag]: true })
    try {
      const answer = await latest(readPage(historyState.value))
      if (!answer) return
      addOlder(answer.items)
      update({ ...answer.reached, [flag]: false })
      if (answer.reached.page === 1) onEarlierSignals?.(signalsInHistory(answer.list))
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

  /** The number under which the server keeps a message: a live one doesn't tell it. */
  async function findRow(sequence = 0): Promise<number | undefined> {
    for (let page = await readPage(); ; page = await readPage(page.reached)) {
      const { items, reached } = page
      const found = items.find((item) => sequenceOf(item) === sequence)
      if (found?.type === 'message') return readNumber(found.message.rawId)
      const isPassed = items.some((item) => (sequenceOf(item) ?? sequence) < sequence)
      if (isPassed || !reached.hasMore) return
    }
  }

  return {
    findRow,
    historyState,
    update,
    scrollToNewest,
    resetHistory,
    readPage,
    loadFirstPage,
    loadMore,
  }
}
