import type { UserOrderItem } from '../records/userOrderItem'

/** A listed order may know more than the list says: its own page learns of a new room earlier. */
export type ListedOrder = UserOrderItem & { isProbed?: boolean }

interface Reloaded {
  rows: UserOrderItem[]
  /** The server had no more: what isn't among them has left the list. */
  isWhole: boolean
}

/**
 * Writes what was loaded again into the rows that are listed, and answers those that stay. Without a
 * filter an order stays where the user sees it.
 */
export function silentMerge(
  listed: ListedOrder[],
  { rows, isWhole }: Reloaded,
  isFiltered: boolean,
): ListedOrder[] {
  const fresh = new Map(rows.map((row) => [row.orderNo, row]))
  for (const row of listed) {
    const { isProbed, detailStatus, roomId } = row
    Object.assign(row, fresh.get(row.orderNo))
    if (!isProbed) continue
    // An order's state only moves on, so the higher one is the newer.
    if ((detailStatus ?? -1) > (row.detailStatus ?? -1)) row.detailStatus = detailStatus
    if (roomId) row.roomId = roomId
  }
  if (!isFiltered) return listed

  const has = ({ orderNo }: ListedOrder) => fresh.has(orderNo)
  // Rows behind the last one that came weren't asked for.
  const asked = isWhole ? listed.length : listed.findLastIndex(has)
  return listed.filter((row, place) => has(row) || place > asked)
}
