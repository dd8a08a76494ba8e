import { isRecord } from '@/shared/utils/isRecord'
import { parseJsonObject } from './customMessage'
import { buildConversationId, isSameImUser } from './ids'
import type {
  ImConversationType,
  ImImageInfo,
  ImMessagePayload,
  NormalizedImMessage,
} from './vocabulary'

/** Of what is sent, after trimming. */
export const longestText = 2000
const textFields = [
  'ID',
  'id',
  'type',
  'to',
  'flow',
  'nick',
  'nameCard',
  'avatar',
  'conversationID',
  'conversationType',
  'groupID',
  'cloudCustomData',
  'status',
]

const isText = (value: unknown): value is string => typeof value === 'string'
const isFilled = (value: unknown): value is string => isText(value) && value.trim() !== ''
const isFlag = (value: unknown) => typeof value === 'boolean'

/** True for any object, lists included. */
export const isObjectLike = (value: unknown): value is object =>
  typeof value === 'object' && value !== null

/** Leaves no-break spaces, by which chats know where a mentioned name ends. */
export const trimChatText = (text: string): string =>
  text.replace(/^[ \t\n\v\f\r]+|[ \t\n\v\f\r]+$/g, '')

/** Also of characters that nobody can see, such as zero-width spaces. */
export const isBlankText = (text: string): boolean =>
  /^[\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]*$/u.test(text)

/** Cuts no emoji in half. */
export const clampImText = (text: string): string =>
  trimChatText(text)
    .slice(0, longestText)
    .replace(/[\ud800-\udbff]$/, '')

/** The record that leaves the IM host; a field of another kind than expected is left out. */
export function normalizeImMessage(message: unknown): NormalizedImMessage {
  const raw = isRecord(message) ? message : {}
  const payload = isRecord(raw.payload) ? normalizePayload(raw.payload) : undefined
  const from = [raw.from, raw.fromAccount, raw.From_Account].find(isText)
  const mentioned = [raw.atUserList, payload?.atUserList].find(Array.isArray)
  return {
    ...pick(raw, textFields, isText),
    ...pick(raw, ['time', 'sequence'], Number.isFinite),
    ...pick(raw, ['isRead', 'isRevoked'], isFlag),
    ...(payload && { payload }),
    ...(from !== undefined && { from }),
    ...(mentioned && { atUserList: mentioned.filter(isFilled).map((id) => id.trim()) }),
    isSelf: isFlag(raw.isSelf) ? (raw.isSelf as boolean) : raw.flow === 'out',
  }
}

function pick(
  record: Record<string, unknown>,
  fields: string[],
  fits: (value: unknown) => boolean,
): Record<string, unknown> {
  return Object.fromEntries(
    fields.filter((field) => fits(record[field])).map((field) => [field, record[field]]),
  )
}

function normalizePayload(payload: Record<string, unknown>): ImMessagePayload {
  const images = [payload.imageInfoArray, payload.ImageInfoArray, payload.imageInfo].find(
    Array.isArray,
  )
  return {
    ...payload,
    data: payload.data ?? payload.Data,
    description: payload.description ?? payload.Desc,
    extension: payload.extension ?? payload.Ext,
    text: payload.text ?? payload.Text,
    ...(images && { imageInfoArray: images.filter(isRecord).map(normalizeImage) }),
  }
}

function normalizeImage(image: Record<string, unknown>): ImImageInfo {
  const url = [image.imageUrl, image.URL, image.url].find(isFilled)
  return {
    url,
    URL: url,
    width: (image.width ?? image.Width) as number | undefined,
    height: (image.height ?? image.Height) as number | undefined,
    size: (image.size ?? image.Size) as number | undefined,
    type: (image.type ?? image.Type) as number | undefined,
  }
}

type MessageId = Pick<NormalizedImMessage, 'ID' | 'id'>

export const imMessageIdOf = ({ ID, id }: MessageId): string => (ID || id || '').trim()

type MessageAddress = Pick<
  NormalizedImMessage,
  'to' | 'from' | 'groupID' | 'conversationID' | 'conversationType'
>

export function isGroupMessage(message: MessageAddress): boolean {
  const { groupID, conversationID, conversationType } = message
  return isFilled(groupID) || !!conversationID?.startsWith('GROUP') || conversationType === 'GROUP'
}

export function isMessageInGroup(message: MessageAddress, groupId: string): boolean {
  const id = groupId.trim()
  if (id === '') return false
  const { to, groupID, conversationID } = message
  return to === id || groupID === id || conversationID === buildConversationId(id, 'GROUP')
}

export function isMessageInConversation(
  message: MessageAddress,
  id: string,
  type: ImConversationType,
): boolean {
  if (type === 'GROUP') return isMessageInGroup(message, id)
  if (isGroupMessage(message)) return false
  const peer = message.conversationID?.replace(/^C2C/i, '')
  return [message.to, message.from, peer].some((one) => isSameImUser(one, id))
}

/** The last-message text of a conversation row. */
export function imMessagePreview(message: unknown): string {
  if (!isRecord(message)) return ''
  if (message.isRevoked === true) return '消息已撤回'
  if (isFilled(message.messageForShow)) return message.messageForShow.trim()
  if (isText(message.type) && /image/i.test(message.type)) return '[图片]'

  const payload = isRecord(message.payload) ? message.payload : {}
  const data = payload.data ?? payload.Data
  const signal = isText(data) ? parseJsonObject(data) : data
  if (isRecord(signal) && signal.type === 'order_room_invite') return '[订单房邀请]'
  return [payload.text, payload.Text].find(isFilled)?.trim() ?? '[消息]'
}
