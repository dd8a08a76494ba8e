import { isSameNumericUid } from '@/client/core/im/ids'
import { identityKeysOf, matchesIdentity } from '@/client/core/im/roomIdentity'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { stickerTokenOf } from '../emoji/stickers'
import type { ChatMessage, MessageContent, MessageQuote, RoomMemberView } from '../model/chatTypes'
import { isWebAddress } from './payloads'

/** What stands in a quote of something without words. */
export const quotePlaceholders = {
  image: '[图片]',
  video: '[视频]',
  audio: '[语音]',
  face: '[表情]',
}

/** The own files have a remote address once they are sent; nobody else can open a local one. */
const remoteAddress = (...addresses: (string | undefined)[]) =>
  addresses.find((address) => address && isWebAddress(address))

/** Durations below one second count as one. */
const atLeast = (least: number, duration = 0) =>
  duration > 0 ? Math.max(least, Math.round(duration)) : undefined

function quotedPart(content: MessageContent): Partial<MessageQuote> | undefined {
  switch (content.type) {
    case 'text':
      return { type: 'text', text: content.text.trim() }
    case 'image':
      // Everybody loads it for a preview: the whole picture may have many megabytes.
      return {
        type: 'image',
        imageUrl: remoteAddress(content.smallUrl, content.url, content.remoteUrl),
      }
    case 'video':
      return {
        type: 'video',
        videoUrl: remoteAddress(content.remoteUrl, content.url),
        coverUrl: remoteAddress(content.coverUrl),
        videoDuration: atLeast(1, content.duration),
      }
    case 'audio':
      return {
        type: 'audio',
        audioUrl: remoteAddress(content.remoteUrl, content.url),
        audioDuration: atLeast(1000, content.duration * 1000),
      }
    case 'sticker':
      return { type: 'face', faceIndex: 1, faceData: stickerTokenOf(content.kind, content.value) }
    case 'official-emoji':
      return { type: 'face', faceIndex: 2, faceData: content.name }
  }
}

export const isQuotableContent = (content: MessageContent): boolean =>
  quotedPart(content) !== undefined

/** Under which id messaging knows somebody. */
export const chatUserIdOf = ({ imUserId, imUid, userId, id }: RoomMemberView): string =>
  (imUserId || imUid || userId || id).trim()

/** None for messages that can't be quoted, such as cards. */
export function buildMessageQuote(message: ChatMessage): MessageQuote | undefined {
  const part = quotedPart(message.content)
  if (!part) return
  const { type = 'text', text, ...media } = part
  return withoutAbsent({
    id: message.id,
    uid: chatUserIdOf(message.member),
    user: message.member.name.trim(),
    text: text ?? (type === 'text' ? '' : quotePlaceholders[type]),
    type,
    timestamp: message.timestamp || undefined,
    ...media,
  })
}

const inOneLine = (text: string) => text.replace(/\s+/g, ' ').trim()
const wordsOf = ({ content }: ChatMessage) => (content.type === 'text' ? content.text : '')

/**
 * The message that a quote is of, among those that a chat shows. In the server's history a message
 * has another id than it had live: then its words tell.
 */
export function resolveQuotedMessage(
  quote: MessageQuote,
  messages: readonly ChatMessage[],
): ChatMessage | undefined {
  const known = messages.find(({ id }) => id === quote.id)
  const text = quote.type === 'text' ? inOneLine(quote.text) : ''
  if (known || !text) return known

  const sender = identityKeysOf(quote.uid)
  const texts = messages
    .filter(({ member }) => !sender.size || matchesIdentity(member, sender))
    .map((message) => ({ message, text: inOneLine(wordsOf(message)) }))
  // Long quotes are shortened.
  const beginning = text.endsWith('…') ? text.slice(0, -1).trimEnd() : ''
  const found =
    texts.find((one) => one.text === text) ??
    (beginning ? texts.find((one) => one.text.startsWith(beginning)) : undefined)
  return found?.message
}

/** Of what was taken back nothing is left to read, in its answers neither. */
export function withoutRevoked(quote: MessageQuote, revoked: readonly ChatMessage[]): MessageQuote {
  if (!resolveQuotedMessage(quote, revoked)) return quote
  const { id, uid, user } = quote
  return { id, uid, user, type: 'text', text: '消息已撤回' }
}

export const quoteAuthorLabel = (quote: MessageQuote, ownIds: readonly string[]): string =>
  ownIds.some((id) => isSameNumericUid(id, quote.uid)) ? '我' : quote.user.trim() || '消息'

export function truncateQuoteAuthor(name: string, limit = 8): string {
  const characters = [...name]
  return characters.length > limit ? `${characters.slice(0, limit).join('')}…` : name
}

/** The whole text, where the message that was quoted is at hand. */
export const quoteDisplayText = (quote: MessageQuote, source?: ChatMessage): string =>
  quote.type === 'text' && source?.content.type === 'text' ? source.content.text : quote.text
