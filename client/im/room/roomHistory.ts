import { readNumber } from '@/client/core/api/readers'
import { getRoomMessageList } from '@/client/core/im/chatApi'
import { openServerHistory } from '../chat/serverHistory'
import type { HistoryReader } from '../chat/useHistory'
import { sequenceOf } from './feedItems'
import type { FeedRoom } from './useFeedState'

/** What was written in a room since its screen was cleared, from the newest page on. */
export function openRoomHistory(room: FeedRoom): HistoryReader {
  const read = openServerHistory(
    (query) => getRoomMessageList({ room_id: room.roomId, ...query }, { silent: true }),
    50,
  )
  return async () => {
    const page = await read()
    const { clearedUpTo = -1 } = room
    const items = page.items.filter((item) => (sequenceOf(item) ?? 0) > clearedUpTo)
    return { ...page, items, since: items.length < page.items.length ? 0 : page.since }
  }
}

/** The number under which the server keeps a message: a live one doesn't tell it. */
export async function findRow(room: FeedRoom, sequence = 0): Promise<number | undefined> {
  const read = openRoomHistory(room)
  for (;;) {
    const { items, since } = await read()
    const found = items.find((item) => sequenceOf(item) === sequence)
    if (found?.type === 'message') return readNumber(found.message.rawId)
    const isPassed = items.some((item) => (sequenceOf(item) ?? sequence) < sequence)
    if (isPassed || !since) return
  }
}
