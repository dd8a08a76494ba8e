import {
  numberOf,
  type RawRecord,
  readNumber,
  readPositiveInteger,
  rowsOf,
} from '@/client/core/api/readers'
import { getRoomMessageList } from '@/client/core/im/chatApi'
import { isStaffMember } from '@/client/voice/members/memberRoles'
import { delay } from '@/shared/utils/delay'
import { type Feed, sequenceOf, withoutDeleted } from '../chat/feedItems'
import { signalIn, signalsInHistory } from '../chat/historyRows'
import { openServerHistory } from '../chat/serverHistory'
import type { HistoryReader } from '../chat/useHistory'
import type { FeedItem } from '../model/chatTypes'
import { parseVoiceRoomClearMsg, parseVoiceRoomDeleteMsg } from '../signals/roomCommands'
import type { VoiceRoomUpdateSignal } from '../signals/roomUpdate'
import { isSystemSignalSender } from '../signals/senderRules'
import type { FeedRoom } from './useFeedState'

const pageSize = 50

const readPages = (room_id: number) =>
  openServerHistory(
    (query) => getRoomMessageList({ room_id, ...query }, { silent: true }),
    pageSize,
  )

const sequenceIn = (row?: RawRecord) => readPositiveInteger(row?.im_msg_seq) ?? 0

/** What was written in a room since its screen was cleared, from the newest page on. */
export function openRoomHistory(room: FeedRoom): HistoryReader {
  const read = readPages(room.roomId)
  return async () => {
    const page = await read()
    for (const row of page.rows) obey(room, row)
    // Notices have no place.
    const placeOf = (item: FeedItem) => sequenceOf(item) ?? Number.POSITIVE_INFINITY
    const start = page.items.findLastIndex((item) => placeOf(item) <= room.clearedUpTo) + 1
    const isCleared = (row: RawRecord) => sequenceIn(row) > 0 && sequenceIn(row) <= room.clearedUpTo
    const { heardFrom } = room
    return {
      items: page.items.slice(start),
      since: page.rows.some(isCleared) ? 0 : page.since,
      until: page.until,
      isBehind: heardFrom ? sequenceIn(page.rows[0]) < heardFrom - 1 : undefined,
    }
  }
}

/** Without what staff have deleted or cleared. */
export const withoutRemoved = (feed: Feed, { deletions, clearedUpTo }: FeedRoom): Feed =>
  deletions
    .reduce(withoutDeleted, feed)
    .filter((item) => (sequenceOf(item) ?? Number.POSITIVE_INFINITY) > clearedUpTo)

/** Whoever comes later, or was away, heard of no clearing and no deletion. */
function obey(room: FeedRoom, row: RawRecord): void {
  const deletion = parseVoiceRoomDeleteMsg(signalIn(row))
  const command = deletion ?? parseVoiceRoomClearMsg(signalIn(row))
  if (command?.room_id !== room.roomId) return
  const isByStaff = room.hasStaff && isStaffMember({ roleLevel: numberOf(row.role) })
  if (!isByStaff && !isSystemSignalSender(command.sender)) return
  if (deletion) room.deletions.push(deletion)
  else room.clearedUpTo = Math.max(room.clearedUpTo, sequenceIn(row))
}

/** What the group of the room that was asked for last has been told, and until when. */
let told = { roomId: 0, until: 0, signals: [] as VoiceRoomUpdateSignal[] }

/** All that a room's group was told, oldest first; whoever comes back reads only what is new. */
export async function readSignals(roomId: number): Promise<VoiceRoomUpdateSignal[]> {
  const known = told.roomId === roomId ? told : { until: 0, signals: [] }
  const read = readPages(roomId)
  let page = await read()
  const { until } = page
  let signals = signalsInHistory(page.rows)
  while (page.since && page.since >= known.until) {
    page = await read()
    signals = [...signalsInHistory(page.rows), ...signals]
  }
  told = { roomId, until, signals: [...known.signals, ...signals] }
  return told.signals
}

const mostTries = 8

/** The number under which the server keeps a message: a live one doesn't tell it. */
export async function findRow(room_id: number, sequence = 0): Promise<number | undefined> {
  let page = 1
  for (let count = 0; sequence && count < mostTries; count++) {
    const query = { room_id, page, size: pageSize }
    const { total, list } = await getRoomMessageList(query, { silent: true })
    const rows = rowsOf(list, (row) => row)
    const found = rows.findLast((row) => sequenceIn(row) === sequence)
    if (found) return readNumber(found.id)
    const [newest, oldest] = [sequenceIn(rows[0]), sequenceIn(rows.at(-1))]
    if (oldest < sequence && sequence < newest) return
    // The history may be some seconds behind.
    if (page === 1 && newest < sequence) await delay(1000)
    // Not all that was counted has a row: it may be nearer, never farther away.
    else if (newest < sequence) page -= Math.ceil((sequence - newest) / pageSize)
    else page += Math.ceil((oldest - sequence) / pageSize)
    page = Math.max(1, Math.min(page, Math.ceil(total / pageSize)))
  }
}
