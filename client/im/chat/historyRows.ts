import {
  numberOf,
  type RawRecord,
  readNumber,
  readObject,
  readPositiveInteger,
  readText,
  rowsOf,
} from '@/client/core/api/readers'
import { idOrNone } from '@/client/core/api/voiceRecords'
import { resolveAvatarUrl } from '@/client/core/identity/pictures'
import { parseJsonObject, scalarText } from '@/client/core/im/customMessage'
import { normalizeImUserId } from '@/client/core/im/ids'
import { parseServerTime } from '@/client/core/time/serverTime'
import { roleLabelOf } from '@/client/voice/members/memberRoles'
import { type Catalog, resolveAvatarFrame } from '@/client/wallet/appearance/resolve'
import type { FeedItem, RoomMemberView } from '../model/chatTypes'
import { parseVoiceRoomUpdate, type VoiceRoomUpdateSignal } from '../signals/roomUpdate'
import { HistoryKind, mapHistoryContent } from './contents'
import { recordIn } from './payloads'
import { parseMessageQuote } from './senderData'

const signalTypes = [
  'voice_seat_audio',
  'voice_room_update',
  'voice_room_clearMsg',
  'voice_room_deleteMsg',
  'voice_room_move',
  'talent_order',
  'cs_order_confirm',
  'cs_order_renew_confirm',
]

const isRoomSignalText = (text: string) =>
  signalTypes.includes(scalarText(parseJsonObject(text)?.type))

/** A row as if it had come live. */
export const signalIn = (row: RawRecord) => ({
  type: 'custom',
  payload: { data: row.content },
  from: senderOf(row),
  isSelf: false,
})

/** What a page of the history holds of the room's signals, oldest first. */
export const signalsInHistory = (rows: readonly unknown[]): VoiceRoomUpdateSignal[] =>
  rowsOf(rows, (row) => parseVoiceRoomUpdate(signalIn(row))).reverse()

/** Of a message that the server has twice, the first row counts. */
function dedupeRoomHistoryRows(rows: RawRecord[]): RawRecord[] {
  const kept = new Map<string, RawRecord>()
  for (const row of rows) {
    const sequence = readPositiveInteger(row.im_msg_seq)
    const key = sequence ? `sequence ${sequence} ${uidOf(row)}` : `row ${row.id}`
    const known = kept.get(key)
    if (!known || numberOf(row.id) < numberOf(known.id)) kept.set(key, row)
  }
  return [...kept.values()]
}

/** A page of the server's history, which comes newest first; the answer begins with the oldest. */
export const mapHistoryRows = (rows: readonly unknown[], catalog: Catalog): FeedItem[] =>
  dedupeRoomHistoryRows(rowsOf(rows, (row) => row))
    .filter(({ content }) => !isRoomSignalText(scalarText(content)))
    .reverse()
    .map((row) => mapRoomHistoryRow(row, catalog))

function mapRoomHistoryRow(row: RawRecord, catalog: Catalog): FeedItem {
  const kind = numberOf(row.msg_type, HistoryKind.TEXT)
  const content = scalarText(row.content)
  const timestamp = parseServerTime(row.created_at)
  if (kind === HistoryKind.SYSTEM) {
    const text = recordIn(content) ? '消息无法展示，尝试更新版本解析' : content
    return { type: 'notice', id: `system-${row.id}`, tone: 'system', text, timestamp }
  }

  const id = `room-msg-${row.id}`
  const isExpired = numberOf(row.is_expired) === 1
  return {
    type: 'message',
    id,
    message: {
      id,
      rawId: readNumber(row.id),
      imMsgSeq: readPositiveInteger(row.im_msg_seq),
      timestamp,
      atUserIds: parseAtUserList(row.at_user_list ?? row.atUserList),
      quote: isExpired
        ? undefined
        : parseMessageQuote(row.cloud_custom_data ?? row.cloudCustomData),
      content: isExpired ? { type: 'expired' } : mapHistoryContent(content, kind),
      member: toSender(row, catalog),
    },
  }
}

/** Private rows name both people. */
const uidOf = (row: RawRecord) => idOrNone(row.from_uid) ?? idOrNone(row.uid)
const senderOf = (row: RawRecord) => readText(row.im_user_id) ?? readText(row.im_uid)

function toSender(row: RawRecord, catalog: Catalog): RoomMemberView {
  const uid = uidOf(row)
  const imUserId = senderOf(row) ?? normalizeImUserId(uid)
  const looks = readObject(row.appearance)
  const frame = resolveAvatarFrame(
    {
      avatarFrameStatic: readText(row.avatar_frame_static),
      avatarFrameAnimated: readText(row.avatar_frame_animated),
      avatarFrameId: readText(row.avatar_frame_id),
      appearance: looks,
    },
    catalog,
  )
  const role = roleLabelOf(row.role)
  return {
    id: imUserId,
    uid,
    imUserId,
    userId: imUserId,
    name: readText(row.nickname) ?? `用户 ${uid ?? ''}`,
    role,
    permissionLabel: role,
    roleLevel: numberOf(row.role, 3),
    avatar: resolveAvatarUrl(readText(row.avatar)),
    presence: 'online',
    isDev: row.is_dev === true,
    memberLevel: numberOf(row.member_level) || undefined,
    avatarFrameStatic: frame.staticUrl,
    avatarFrameAnimated: frame.animatedUrl,
    chatBubbleId: readText(looks?.chat_bubble_id ?? looks?.chatBubbleId),
  }
}

/** Who is mentioned comes as a list or as the JSON text of one. */
function parseAtUserList(value: unknown): string[] | undefined {
  const list = typeof value === 'string' ? parseJsonObject(value) : value
  const ids = Array.isArray(list) ? list.map(readText).filter((id) => id !== undefined) : []
  return ids.length ? ids : undefined
}
