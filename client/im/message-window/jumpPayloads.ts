import { type RawRecord, readObject, readPositiveInteger } from '@/client/core/api/readers'
import { parseJsonObject } from '@/client/core/im/customMessage'
import { stripGroupPrefix } from '@/client/core/im/ids'
import { idText } from '@/shared/utils/imUserId'
import { type GiftSendPayload, readGift } from '../signals/gifts'

/** Where a notice leads stands in one text: an id, or a record as JSON, whose names have changed. */

/** Templates leave commas before closing brackets. */
const stripTrailingCommas = (json: string) => json.replace(/,(?=\s*[}\]])/g, '')

/** Nothing for a text that isn't meant as JSON. */
function readRecord(text: string): RawRecord | undefined {
  if (!text.trimStart().startsWith('{')) return
  return readObject(parseJsonObject(text) ?? parseJsonObject(stripTrailingCommas(text))) ?? {}
}

const firstText = (record: RawRecord, ...names: string[]) =>
  names.map((name) => idText(record[name])).find(Boolean)

const firstId = (record: RawRecord, ...names: string[]) =>
  names.map((name) => readPositiveInteger(record[name])).find(Boolean)

export const readJumpUrl = (text: string): string | undefined =>
  firstText(readRecord(text) ?? {}, 'url', 'link')

export const readGiftNotice = (text = ''): GiftSendPayload | undefined => readGift(readRecord(text))

/** A room's id and the order's number: "12:ORD1", or the number alone. */
export function readVoiceRoomJump(text: string) {
  const record = readRecord(text)
  if (record) {
    return {
      roomId: firstId(record, 'room_id', 'roomId'),
      orderNo: firstText(record, 'order_no', 'orderNo', 'order_id', 'orderId'),
    }
  }
  const [, roomId, orderNo = text] = /^([^:]*):(.*)$/.exec(text) ?? []
  return { roomId: readPositiveInteger(roomId), orderNo: orderNo.trim() }
}

export interface GroupChatJump {
  imGroupId?: string
  /** The chat's number, by which the server knows its group. */
  groupChatId?: number
  clubId?: number
  name?: string
}

export function readGroupChatJump(text: string): GroupChatJump {
  const record = readRecord(text)
  if (record) {
    return {
      imGroupId: stripGroupPrefix(
        firstText(record, 'im_group_id', 'imGroupId', 'group_im_id', 'groupId'),
      ),
      groupChatId: firstId(record, 'group_chat_id', 'groupChatId', 'id'),
      clubId: firstId(record, 'club_id', 'clubId'),
      name: firstText(record, 'name', 'group_name', 'groupName'),
    }
  }
  const groupChatId = readPositiveInteger(text)
  return `${groupChatId}` === text ? { groupChatId } : { imGroupId: stripGroupPrefix(text) }
}
