import { readText } from '@/client/core/api/readers'
import { isolated } from '@/shared/utils/isolated'
import { type Face, parseFacePayload } from '../emoji/faces'
import { officialEmojiConfigStore, resolveOfficialEmoji } from '../emoji/officialEmoji'
import { parseStickerToken } from '../emoji/stickers'
import type { MessageContent } from '../model/chatTypes'
import { type OrderRoomInvitePayload, readOrderRoomInvite } from '../signals/orderRoomInvite'
import {
  imageOf,
  innerPayloadOf,
  isWebAddress,
  readAudioPayload,
  readFilePayload,
  readImagePayload,
  readLocationPayload,
  readTextPayload,
  readVideoPayload,
  recordIn,
} from './payloads'

const unsupported: MessageContent = { type: 'unsupported' }
const textOf = (text: string): MessageContent => ({ type: 'text', text })

export function stickerContent(token: string, animate: boolean): MessageContent | undefined {
  const sticker = parseStickerToken(token)
  return sticker && { type: 'sticker', ...sticker, animate }
}

/** An emoji that the present configuration doesn't know can't be shown. */
export function resolveOfficialEmojiContent(name: string): MessageContent {
  const emoji = resolveOfficialEmoji(officialEmojiConfigStore.getConfig(), name)
  return emoji ? { type: 'official-emoji', ...emoji } : { type: 'emoji-unsupported' }
}

export function faceContent(face: Face, animate: boolean): MessageContent {
  if (face.type === 'official-emoji') return resolveOfficialEmojiContent(face.name)
  const sticker = face.type === 'sticker' && stickerContent(face.token, animate)
  return sticker || { type: 'emoji-unsupported' }
}

export const inviteCard = (invite: OrderRoomInvitePayload): MessageContent => ({
  type: 'card',
  title: invite.title,
  description: `${isolated(invite.inviter_nickname)} 邀请你进入订单房间「${isolated(invite.title)}」`,
  actionLabel: '进入房间',
  action: { kind: 'order_room_invite', roomId: invite.room_id, orderNo: invite.order_no },
})

/** The kinds of message in the server's history. */
export const HistoryKind = {
  TEXT: 1,
  IMAGE: 2,
  SYSTEM: 3,
  VIDEO: 4,
  FILE: 5,
  LOCATION: 6,
  FACE: 7,
  AUDIO: 9,
} as const

/** A row of the server's history holds plain text or JSON, more or less by its kind. */
export function mapHistoryContent(
  content: string,
  kind: number = HistoryKind.TEXT,
): MessageContent {
  const record = recordIn(content)
  const face = parseFacePayload(content)
  if (face) {
    const shown = faceContent(face, false)
    // Somebody may write of a file that is called like an emoji.
    return shown.type === 'emoji-unsupported' && !record ? textOf(content) : shown
  }

  if (record?.type === 'order_room_invite') {
    const invite = readOrderRoomInvite(record)
    return invite ? inviteCard(invite) : unsupported
  }

  const words = record ? readTextPayload(record) : content.trim()
  switch (kind) {
    case HistoryKind.VIDEO:
      return readVideoPayload(record) ?? unsupported
    case HistoryKind.AUDIO:
      return readAudioPayload(record) ?? unsupported
    case HistoryKind.FILE:
      return readFilePayload(record) ?? { type: 'file', name: words || '文件' }
    case HistoryKind.LOCATION:
      return readLocationPayload(record) ?? { type: 'location', title: words || '位置' }
    case HistoryKind.FACE:
      return { type: 'emoji-unsupported' }
  }

  const image = readImagePayload(record)
  if (image) return image
  const fields = innerPayloadOf(record)
  if (kind === HistoryKind.IMAGE) {
    const address = record ? readText(fields.url) : words
    if (address && (record || isWebAddress(address))) return imageOf(address)
  }
  if (!record) return textOf(content)
  if (fields.remotevideourl ?? fields.videourl) return readVideoPayload(record) ?? unsupported
  if (fields.remoteaudiourl ?? fields.audiourl) return readAudioPayload(record) ?? unsupported
  if (words) return textOf(words)
  // Somebody may write JSON; what names its type is for programs.
  const isWritten = kind === HistoryKind.TEXT && !(record.type ?? record.MsgType ?? record.msgType)
  return isWritten ? textOf(content) : unsupported
}
