/*
 * Turns untyped message data into a face: a sticker, an official emoji or an unsupported one. Data
 * that comes with an index goes straight to readFace. Text from the history is tried as a bare
 * token or file name first, then as JSON, whose elements end in readFace as well.
 */
import { type RawRecord, readObject, rowsOf } from '@/client/core/api/readers'
import { parseJsonObject } from '@/client/core/im/customMessage'
import { isOfficialEmojiName } from './officialEmoji'
import { parseStickerToken } from './stickers'

/** The pictures that are a message by themselves. */
export type Face =
  | { type: 'sticker'; token: string }
  | { type: 'official-emoji'; name: string }
  | { type: 'unsupported' }

/** These travel as the index of the messaging service's face messages. */
export const FaceIndex = { STICKER: 1, OFFICIAL_EMOJI: 2 } as const

export function readFace(index: unknown, data: unknown): Face {
  if (typeof data !== 'string') return { type: 'unsupported' }
  // Without a numeric index the data may still be a sticker, but an official emoji needs its
  // index.
  const isSticker = typeof index !== 'number' || index === FaceIndex.STICKER
  if (isSticker && parseStickerToken(data)) return { type: 'sticker', token: data.trim() }
  if (index === FaceIndex.OFFICIAL_EMOJI && isOfficialEmojiName(data)) {
    return { type: 'official-emoji', name: data }
  }
  return { type: 'unsupported' }
}

/** The face that a text of the server's history stands for: its bare data, or JSON. */
export function parseFacePayload(text: string): Face | undefined {
  const trimmed = text.trim()
  if (parseStickerToken(trimmed)) return { type: 'sticker', token: trimmed }
  if (isOfficialEmojiName(trimmed)) return { type: 'official-emoji', name: trimmed }
  const value = parseJsonObject(trimmed)
  // A list gives its first supported face or undefined, while a lone object can also give an
  // unsupported one.
  return Array.isArray(value)
    ? rowsOf(value, faceIn).find(({ type }) => type !== 'unsupported')
    : value
      ? faceIn(value)
      : undefined
}

function faceIn(element: RawRecord): Face | undefined {
  const type = element.MsgType ?? element.msgType
  // Elements of another type, such as text, are no faces; a missing type is let through.
  if (typeof type === 'string' && !/face/i.test(type)) return
  // Without a content object, index and data are sought on the element itself.
  const content = readObject(element.MsgContent) ?? readObject(element.msgContent) ?? element
  const index = content.Index ?? content.index
  const data = content.Data ?? content.data
  // An object with neither type, index nor data is no face at all, rather than an unsupported one.
  return type || index !== undefined || data !== undefined ? readFace(index, data) : undefined
}
