import type { FeedItem } from '../model/chatTypes'
import {
  type Feed,
  finderIn,
  isOnItsWay,
  isRevoked,
  newestTime,
  timeOf,
  withPage,
  withRevoked,
} from '../room/feedItems'
import type { VoiceRoomUpdateSignal } from '../signals/roomUpdate'

/** Rows of a chat's history that follow one another. */
export interface HistoryPage {
  /** Oldest first. */
  items: Feed
  /** When its oldest row was written, shown or not; 0 where the history begins. */
  since: number
  /** When its newest row was written; 0 when it has none. */
  until: number
  /** What a room's group was told meanwhile, oldest first. */
  signals?: VoiceRoomUpdateSignal[]
}

interface Look {
  /** What was shown some time ago: what has come since may be newer than the page. */
  known: Feed
  /** Between the page and what was shown there may be more: the older ones go, to be read again. */
  isAnew: boolean
  /** The history may be some seconds behind: until then nothing goes that may only be late. */
  isLast: boolean
}

/**
 * The one rule for what a chat shows once the newest page of its history is there. For the time that
 * it covers the page holds: what it lacks has been taken back or deleted.
 */
export function withNewest(
  shown: Feed,
  page: Pick<HistoryPage, 'items' | 'since'>,
  { known, isAnew, isLast }: Look,
): Feed {
  const ids = new Set(known.map((item) => !isOnItsWay(item) && item.id))
  const isKnown = ({ id }: FeedItem) => ids.has(id)
  const inPage = finderIn(page.items)
  const newest = newestTime(page.items)
  const end = shown.findLastIndex((item) => isKnown(item) && timeOf(item) <= newest) + 1
  const all = page.items.reduce(
    (feed, row) => (isRevoked(row) ? withRevoked(feed, row.message) : feed),
    withPage(shown, page.items, end),
  )
  const pageEnd = all.findLastIndex(inPage)

  return all.filter((item, place) => {
    if (!isKnown(item) || inPage(item)) return true
    if (timeOf(item) <= page.since) return !isAnew
    // Gifts and notices are in no history.
    if (item.type !== 'message' || isRevoked(item)) return true
    return place > pageEnd && !isLast
  })
}
