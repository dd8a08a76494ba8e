import { onImBackOnline } from '@/client/core/im/store'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { isHoleBelow, sequenceOf, withMissed } from './feedItems'
import type { useFeedHistory } from './useFeedHistory'
import type { FeedState } from './useFeedState'

const warn = failureWarner(createLogger('IM'))('聊天记录更新失败')

/** Nobody tells again what was written while the line was down: the history does. */
export function useMissedMessages(
  { feed, room, withBubbles, keepOnly }: FeedState,
  { historyState, readPage, update }: ReturnType<typeof useFeedHistory>,
) {
  /** The newest message that was on the screen when somebody emptied it. */
  let clearedUpTo: number | undefined

  async function catchUp(): Promise<void> {
    const [current, before] = [room.value, feed.value]
    const isHistoryRead = historyState.value.page > 0 || clearedUpTo !== undefined
    if (!current || !isHistoryRead) return
    const { items, reached } = await readPage()
    const missed = items.filter((item) => (sequenceOf(item) ?? 0) > (clearedUpTo ?? -1))
    if (room.value !== current || !missed.length) return
    keepOnly(withMissed(feed.value, before, withBubbles(missed)))
    // After a clearing nobody reads further back.
    if (clearedUpTo === undefined && isHoleBelow(before, missed)) update(reached)
  }

  return {
    noteClearing(upToSequence?: number): void {
      clearedUpTo = upToSequence ?? feed.value.map(sequenceOf).findLast(Boolean) ?? 0
    },
    /** Answers how to stop it. */
    followLine(): () => void {
      clearedUpTo = undefined
      return onImBackOnline(() => catchUp().catch(warn))
    },
  }
}
