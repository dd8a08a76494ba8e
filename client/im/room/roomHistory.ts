import { readNumber } from '@/client/core/api/readers'
import { getRoomMessageList } from '@/client/core/im/chatApi'
import { sequenceOfClearing } from '../chat/history'
import { openServerHistory } from '../chat/serverHistory'
import type { HistoryReader } from '../chat/useHistory'
import type { FeedItem } from '../model/chatTypes'
import type { VoiceRoomUpdateSignal } from '../signals/roomUpdate'
import { sequenceOf } from './feedItems'
import type { FeedRoom } from './useFeedState'

/** What was written in a room since its screen was cleared, from the newest page on. */
export function openRoomHistory(room: FeedRoom): HistoryReader {
  const read = openServerHistory(async (query) => {
    const answer = await getRoomMessageList({ room_id: room.roomId, ...query }, { silent: true })
    // Whoever comes later, or was away, heard of no clearing.
    const clearing = room.hasStaff ? sequenceOfClearing(answer.list, room.roomId) : 0
    room.clearedUpTo = Math.max(room.clearedUpTo, clearing)
    return answer
  }, 50)
  return async () => {
    const page = await read()
    // Notices have no place.
    const placeOf = (item: FeedItem) => sequenceOf(item) ?? Number.POSITIVE_INFINITY
    const start = page.items.findLastIndex((item) => placeOf(item) <= room.clearedUpTo) + 1
    return { ...page, items: page.items.slice(start), since: start ? 0 : page.since }
  }
}

const mostPagesOfSignals = 20

/** What the room's group was told, oldest first, also long ago. */
export async function readSignals(room: FeedRoom): Promise<VoiceRoomUpdateSignal[]> {
  const read = openRoomHistory(room)
  const told: VoiceRoomUpdateSignal[] = []
  for (let count = 0; count < mostPagesOfSignals; count++) {
    const { signals = [], since } = await read()
    told.unshift(...signals)
    if (!since) break
  }
  return told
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
