import { type RawRecord, readNumber, readObject, rowsOf } from '@/client/core/api/readers'
import { isRecord } from '@/shared/utils/isRecord'

/** Looks through the club's open requests for the one that was published for a buyer. */
export async function findBuyerPendingRequest(
  buyerUid: number,
  fetchPage: (page: number, size: number) => Promise<unknown>,
  pageSize = 50,
): Promise<RawRecord | null> {
  if (buyerUid <= 0 || pageSize <= 0) return null
  const seen = new Set<string>()
  for (let page = 1; ; page += 1) {
    const { rows, total = Number.POSITIVE_INFINITY } = readPage(await fetchPage(page, pageSize))
    const found = rows.find((row) => Number(buyerOf(row)) === buyerUid)
    if (found) return found
    if (rows.length < pageSize || page * pageSize >= total) return null
    // Some servers answer the last page again and again.
    const signature = rows.map(nameOf).join('|')
    if (seen.has(signature)) return null
    seen.add(signature)
  }
}

const buyerOf = ({ buyer_uid, uid }: RawRecord) => buyer_uid ?? uid

const nameOf = (row: RawRecord, place: number) =>
  row.request_id ?? row.id ?? `${buyerOf(row)}:${place}`

function readPage(answer: unknown): { rows: RawRecord[]; total?: number } {
  if (Array.isArray(answer)) return { rows: answer.filter(isRecord) }
  const record = readObject(readObject(answer)?.data) ?? readObject(answer)
  const total = readNumber(record?.total)
  return {
    rows: rowsOf(record?.list, (row) => row),
    total: total !== undefined && total >= 0 ? total : undefined,
  }
}
