import type { ListResult, Paging } from '@/client/core/api/lists'
import { type RawRecord, rowsOf } from '@/client/core/api/readers'
import { parseServerTime } from '@/client/core/time/serverTime'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { mapHistoryRows } from './historyRows'
import type { HistoryPage } from './newestPage'

type ReadPage = (query: Required<Paging>) => Promise<ListResult<unknown>>

/**
 * Answers the next older page each time, newest row first. Rows come, and are mostly taken back, at
 * the newest end: the place is kept by how many are left at the other. Some may come twice.
 */
export function readBackwards(read: ReadPage, size: number) {
  let [total, left] = [0, Number.POSITIVE_INFINITY]
  const nextPage = () => Math.max(1, Math.floor((total - left) / size) + 1)
  async function readNext() {
    const page = nextPage()
    const answer = await read({ page, size })
    total = answer.total
    return { page, list: answer.list }
  }

  return async () => {
    let { page, list } = await readNext()
    // Only the answer tells how many rows have come or gone.
    if (page !== nextPage()) ({ page, list } = await readNext())
    left = list.length ? Math.max(0, total - page * size) : 0
    return { list, hasMore: left > 0 }
  }
}

/** What the platform's own server keeps of a chat; each page with its rows, newest first. */
export function openServerHistory(read: ReadPage, size: number) {
  const readRows = readBackwards(read, size)
  return async (): Promise<HistoryPage & { rows: RawRecord[] }> => {
    const { list, hasMore } = await readRows()
    const rows = rowsOf(list, (row) => row)
    const times = rows.map((row) => parseServerTime(row.created_at) ?? 0)
    return {
      rows,
      items: mapHistoryRows(rows, useAppearanceStore().publishedItemMap),
      since: (hasMore && times.at(-1)) || 0,
      until: times[0] ?? 0,
    }
  }
}
