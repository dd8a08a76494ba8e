import {
  type Feed,
  finderIn,
  isRevoked,
  newestTime,
  timeOf,
  withPage,
  withRevoked,
} from './feedItems'

/** Rows of a chat's history that follow one another; times are in milliseconds since the epoch. */
export interface HistoryPage {
  /** What is shown of them, oldest first. */
  items: Feed
  /** When the oldest row was written; 0 where the history begins. */
  since: number
  /** When the newest row was written; 0 without any. */
  until: number
  /** Something newer has been written; absent when nobody can tell. The history may be some seconds late. */
  isBehind?: boolean
}

/** So long after it was written its sender may take a message back, in milliseconds. */
export const recallableFor = 120_000

interface Look {
  /** Between the page and the older ones there may be more: those go, and are read again. */
  isAnew?: boolean
  /** The history knows everything by now. */
  isLast?: boolean
}

/**
 * The one rule for what a chat shows once the newest page of its history is there. For the time that
 * it covers the page holds: what it lacks has been taken back or deleted. What is newer may only be
 * late, and stays until the last look. All this is about what was `known` before; what was heard since
 * then is certain.
 */
export function withNewest(
  shown: Feed,
  page: HistoryPage,
  known: Feed,
  { isAnew, isLast }: Look = {},
): { items: Feed; isLacking: boolean } {
  const [isKnown, isInPage] = [finderIn(known), finderIn(page.items)]
  const newest = newestTime(page.items)
  const end = shown.findLastIndex((item) => isKnown(item) && timeOf(item) <= newest) + 1
  const revoked = page.items.filter(isRevoked)
  const all = withPage(
    revoked.reduce((feed, { message }) => withRevoked(feed, message), shown),
    page.items,
    end,
  )

  const places = all.flatMap((item, place) => (isInPage(item) ? place : []))
  const [first = all.length] = places
  const last = places.at(-1) ?? -1

  let isLacking = false
  const items = all.filter((item, place) => {
    if (!isKnown(item) || isInPage(item)) return true
    const time = timeOf(item)
    // Within one second the place tells.
    if (time < page.since || (time === page.since && place < first)) return !isAnew
    // Gifts and notices are in no history.
    if (item.type !== 'message' || isRevoked(item)) return true
    const isNewer = time > page.until || (time === page.until && place > last)
    isLacking ||= isNewer
    return isNewer && !isLast
  })
  return { items, isLacking }
}
