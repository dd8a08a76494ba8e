import type { ListResult } from '@/client/core/api/lists'

/**
 * The page of a history that follows the one reached, newest row first. What has been taken back since
 * has moved older rows onto pages that were read before: those come along.
 */
export async function readOlderRows(
  read: (page: number) => Promise<ListResult<unknown>>,
  size: number,
  { page, total }: { page: number; total: number },
) {
  const next = await read(page + 1)
  const list = [...next.list]
  const moved = Math.min(total - next.total, page * size)
  for (let again = page; (page - again) * size < moved; again--) {
    list.unshift(...(await read(again)).list)
  }
  const hasMore = next.list.length > 0 && (page + 1) * size < next.total
  return { list, reached: { page: page + 1, total: next.total, hasMore } }
}
