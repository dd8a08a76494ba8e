import { reactive, type ShallowRef } from 'vue'
import { withRetries } from '@/client/core/http/keepTrying'
import { latestOnly } from '@/client/core/http/latestOnly'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { delay } from '@/shared/utils/delay'
import {
  type Feed,
  finderIn,
  isOnItsWay,
  type MessageRef,
  newestTime,
  withPage,
  withRevoked,
} from './feedItems'
import { type HistoryPage, recallableFor, withNewest } from './newestPage'

/** Answers the next older page each time. */
export type HistoryReader = () => Promise<HistoryPage>

interface ShownChat {
  feed: Readonly<ShallowRef<Feed>>
  show: (items: Feed) => void
  /** Begins with the newest page. */
  open: () => HistoryReader
  /** Runs after each look, failed or not, at what may have been missed. */
  onLook?: () => void
}

/** Signals may fill thousands of pages: after so many the reader has to ask for more. */
const mostPages = 5
/** What was missed is read farther back, or whoever reads older messages would lose his place. */
const mostMissedPages = 10
/**
 * The history may be some seconds behind. Where the newest page lacks something, it is read again after
 * both; where nobody can tell, once more after the last.
 */
const pauses = [1000, 4000]

const warn = failureWarner(createLogger('IM'))('聊天记录加载失败')

async function readUntil(
  isEnough: (page: HistoryPage) => boolean,
  read: HistoryReader,
  most: number,
) {
  let page = await read()
  for (let count = 1; count < most && page.since && !isEnough(page); count++) {
    const { since, items } = await read()
    // While rows come and go, pages overlap, and the later one is right.
    const overlap = page.items.findLastIndex(finderIn(items)) + 1
    page = { ...page, since, items: [...items, ...page.items.slice(overlap)] }
  }
  return page
}

/** Keeps what a chat shows in step with its history. */
export function useHistory({ feed, show, open, onLook }: ShownChat) {
  const state = reactive({
    historyLoading: false,
    loadingMore: false,
    hasMore: false,
    failed: false,
  })
  /** Goes on from the oldest message that is shown. */
  let readOlder: HistoryReader | undefined
  /** What may have been taken back unheard: it was shown before the user was away, or is read since. */
  let known = feed.value
  /** Taken back since the chat was opened: the history may learn of it later. */
  const revoked: MessageRef[] = []
  /** How far back the next look has to go. While nothing may be missing above it, any page will do. */
  let reach = Number.POSITIVE_INFINITY
  /** Nothing is tried again for a chat that is closed. */
  let isOpen = true
  const latest = latestOnly({ outlivesScreen: true })
  const latestOlder = latestOnly({ outlivesScreen: true })

  const showKept = (items: Feed) => show(revoked.reduce(withRevoked, items))

  /** Reads what is new, and looks again for what the history may not know yet. */
  async function load(looks: readonly number[] = pauses): Promise<void> {
    const read = open()
    isOpen = true
    Object.assign(state, { historyLoading: !readOlder, failed: false })
    const reading = readUntil(({ since }) => since < reach, read, mostMissedPages)
    const page = await latest(reading).catch((failure) => {
      endLook()
      throw failure
    })
    // A later look goes on, or another chat.
    if (!page) return
    const isAnew = !readOlder || page.since >= reach
    if (isAnew) {
      readOlder = read
      state.hasMore = page.since > 0
    }
    const isLast = !looks.length || page.isBehind === false
    const { items, isLacking } = withNewest(feed.value, page, known, { isAnew, isLast })
    showKept(items)
    known = [...known, ...page.items]
    reach = isLast ? Number.POSITIVE_INFINITY : page.until
    if (!isLast) void lookAgain(page.isBehind || isLacking ? looks : looks.slice(-1))
    endLook()
  }

  function endLook(): void {
    state.historyLoading = false
    onLook?.()
  }

  async function lookAgain([pause = 0, ...later]: readonly number[]): Promise<void> {
    if (await latest(delay(pause).then(() => true))) await loadOrRetry(later)
  }

  /** Nobody tells again of what was missed: where that fails, it's tried until it works. */
  const loadOrRetry: typeof load = withRetries(
    load,
    () => isOpen,
    (failure) => {
      // The list may ask for it too.
      Object.assign(state, { failed: true, hasMore: true })
      warn(failure)
    },
  )

  async function loadMore(): Promise<void> {
    if (!state.hasMore || state.historyLoading || state.loadingMore) return
    const read = readOlder
    if (!read || state.failed) return loadOrRetry()
    const newsIn = ({ items }: HistoryPage) => {
      const isShown = finderIn(feed.value)
      return items.filter((item) => !isShown(item))
    }
    state.loadingMore = true
    const reading = readUntil((one) => newsIn(one).length > 0, read, mostPages)
    const page = await latestOlder(reading).catch((failure) => {
      state.loadingMore = false
      throw failure
    })
    if (!page) return
    state.loadingMore = false
    if (read !== readOlder) return
    state.hasMore = page.since > 0
    const news = newsIn(page)
    known = [...known, ...news]
    // The list asks for more with each change.
    if (news.length) showKept(withPage(feed.value, page.items))
  }

  return {
    state,
    load,
    loadMore,
    isRead: () => readOlder !== undefined,
    revoke(message: MessageRef): void {
      revoked.push(message)
      show(withRevoked(feed.value, message))
    },
    /** For whoever was away, or comes back to the chat. */
    catchUp(): Promise<void> {
      known = feed.value.filter((item) => !isOnItsWay(item))
      if (readOlder) reach = Math.min(reach, newestTime(known) - recallableFor)
      return loadOrRetry()
    },
    /** What is on its way belongs to what was. */
    reset(): void {
      isOpen = false
      latest.drop()
      latestOlder.drop()
      readOlder = undefined
      known = []
      revoked.length = 0
      reach = Number.POSITIVE_INFINITY
      Object.assign(state, {
        historyLoading: false,
        loadingMore: false,
        hasMore: false,
        failed: false,
      })
    },
  }
}
