import { reactive, type ShallowRef } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { onceOnline } from '@/client/core/http/onceOnline'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { delay } from '@/shared/utils/delay'
import { type Feed, finderIn, newestTime, withPage } from '../room/feedItems'
import { type HistoryPage, withNewest } from './newestPage'

/** Answers the next older page each time. */
export type HistoryReader = () => Promise<HistoryPage>

interface ShownChat {
  feed: Readonly<ShallowRef<Feed>>
  show: (items: Feed) => void
  /** Begins with the newest page. */
  open: () => HistoryReader
  /** Hears of the newest page each time that it's read. */
  onRead?: (page: HistoryPage) => void
}

/** Signals may fill thousands of pages: after so many the reader has to ask for more. */
const mostPages = 5
/** The history may be some seconds behind: the newest page is read again after these. */
const pauses = [1000, 4000]
/** So long after it was written a message may be taken back, in milliseconds. */
const recallable = 120_000

const warn = failureWarner(createLogger('IM'))('聊天记录加载失败')

async function readUntil(isEnough: (page: HistoryPage) => boolean, read: HistoryReader) {
  let page = await read()
  for (let count = 1; count < mostPages && page.since && !isEnough(page); count++) {
    const { since, items, signals = [] } = await read()
    page = {
      ...page,
      since,
      items: [...items, ...page.items],
      signals: [...signals, ...(page.signals ?? [])],
    }
  }
  return page
}

/** Keeps what a chat shows in step with its history. */
export function useHistory({ feed, show, open, onRead }: ShownChat) {
  const state = reactive({
    historyLoading: false,
    loadingMore: false,
    hasMore: false,
    failed: false,
  })
  /** Goes on from the oldest message that is shown. */
  let readOlder: HistoryReader | undefined
  const lastSeen = feed.value
  const firstLook = () => ({ known: readOlder ? feed.value : lastSeen, pauses })
  const latest = latestOnly()
  /** Up to then all is as the history has it: the next page has to reach back so far. */
  let complete: number | undefined

  /** The list asks for more with each change. */
  function change(items: Feed): void {
    const shown = feed.value
    if (items.length !== shown.length || items.some((item, place) => item !== shown[place])) {
      show(items)
    }
  }

  /** Reads the newest page, and answers it unless something else has come between. */
  async function refresh({ known, pauses } = firstLook()): Promise<HistoryPage | undefined> {
    const [pause, ...later] = pauses
    const read = open()
    complete ??= newestTime(known) - recallable
    // Nothing goes on from what was seen last: then any page will do.
    const reach = readOlder ? complete : Number.POSITIVE_INFINITY
    state.historyLoading = !readOlder
    try {
      const page = await latest(readUntil(({ since }) => since < reach, read))
      if (!page) return
      complete = pause ? page.until || complete : undefined
      const isAnew = !readOlder || page.since >= reach
      if (isAnew) {
        readOlder = read
        state.hasMore = page.since > 0
      }
      const items = withNewest(feed.value, page, { known, isAnew, isLast: !pause })
      change(items)
      if (pause) void lookAgain(pause, { known: items, pauses: later })
      onRead?.(page)
      return page
    } finally {
      state.historyLoading = false
    }
  }

  async function lookAgain(pause: number, look: ReturnType<typeof firstLook>): Promise<void> {
    if (await latest(delay(pause).then(() => true))) await catchUp(look)
  }

  /** Nobody tells again of what was missed: where that fails, it's tried until it works. */
  async function catchUp(look = firstLook()): Promise<void> {
    state.failed = false
    try {
      await refresh(look)
    } catch (failure) {
      state.failed = true
      // The list may ask for it too.
      state.hasMore = true
      onceOnline(failure, () => state.failed && catchUp(look))
      warn(failure)
    }
  }

  async function loadMore(): Promise<void> {
    if (!state.hasMore || state.historyLoading || state.loadingMore) return
    const read = readOlder
    if (!read) return catchUp()
    const hasNews = ({ items }: HistoryPage) => !items.every(finderIn(feed.value))
    state.loadingMore = true
    try {
      const page = await readUntil(hasNews, read)
      if (read !== readOlder) return
      state.hasMore = page.since > 0
      change(withPage(feed.value, page.items))
    } finally {
      state.loadingMore = false
    }
  }

  return {
    state,
    isRead: () => readOlder !== undefined,
    refresh,
    catchUp,
    loadMore,
    /** What is on its way belongs to what was. */
    reset(): void {
      void latest(Promise.resolve())
      readOlder = undefined
      state.hasMore = false
    },
  }
}
