import {
  type RawRecord,
  readObject,
  readPositive,
  readText,
  trimmedText,
} from '@/client/core/api/readers'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import type { MessageQuote, RoomMemberView } from '../model/chatTypes'
import { recordIn } from './payloads'
import { quotePlaceholders } from './quotes'

/**
 * What the client writes beside each chat message for the other clients: who sends it and how they
 * look, whom it mentions, what it answers. The messaging service takes so many characters.
 */
const mostCharacters = 1024
const signature = { type: 'room_public_chat_sender', version: 1 }

const fits = (text: string) => text.length <= mostCharacters

/** What doesn't fit goes, the least important first: looks, mentions, words of the quote, the quote. */
export function buildSenderCustomData(
  member: RoomMemberView,
  atUserIds: readonly string[] = [],
  quote?: MessageQuote,
): string {
  const plain = {
    uid: member.uid,
    custom_id: member.customId,
    im_uid: member.imUid,
    im_user_id: member.imUserId,
    user_id: member.userId,
    owner_uid: member.ownerUid,
    is_dev: member.isDev === true,
    member_level: member.memberLevel,
  }
  const dressed = {
    ...plain,
    avatar_frame_static: readText(member.avatarFrameStatic),
    avatar_frame_animated: readText(member.avatarFrameAnimated),
    chat_bubble_id: member.chatBubbleId,
  }
  const write = (sender: object, rest: { at?: readonly string[]; quote?: MessageQuote }) =>
    JSON.stringify({
      ...signature,
      sender,
      at_user_list: rest.at?.length ? rest.at : undefined,
      quote: rest.quote,
    })

  const at = atUserIds
  return (
    [
      write(dressed, { at, quote }),
      write(plain, { at, quote }),
      write(dressed, { quote }),
      write(plain, { quote }),
    ].find(fits) ??
    (quote && shortenQuote(quote, (shorter) => write(plain, { quote: shorter }))) ??
    [write(dressed, { at }), write(plain, { at })].find(fits) ??
    write(plain, {})
  )
}

/** Keeps as much of the quote's text as fits, if that is enough to know it by. */
function shortenQuote(quote: MessageQuote, write: (quote: MessageQuote) => string) {
  const characters = [...quote.text]
  let [least, most] = [12, characters.length - 1]
  let longest: string | undefined
  while (least <= most) {
    const length = Math.floor((least + most) / 2)
    const text = `${characters.slice(0, length).join('').trimEnd()}…`
    const written = write({ ...quote, text })
    if (fits(written)) {
      longest = written
      least = length + 1
    } else most = length - 1
  }
  return longest
}

/**
 * How the sender of a message looks. The ids there aren't read: anybody can write anybody's, and the
 * messaging service says who it was.
 */
export function readSenderCustomData(cloudCustomData: unknown) {
  const data = recordIn(cloudCustomData)
  const sender = (data?.type === signature.type && readObject(data.sender)) || {}
  return withoutAbsent({
    isDev: sender.is_dev === true,
    memberLevel: readPositive(sender.member_level),
    avatarFrameStatic: readText(sender.avatar_frame_static ?? sender.avatarFrameStatic),
    avatarFrameAnimated: readText(sender.avatar_frame_animated ?? sender.avatarFrameAnimated),
    chatBubbleId: readText(sender.chat_bubble_id ?? sender.chatBubbleId),
  })
}

const mediaReaders: Record<string, (quote: RawRecord) => Partial<MessageQuote>> = {
  image: ({ imageUrl, url }) => ({ imageUrl: readText(imageUrl) ?? readText(url) }),
  video: ({ videoUrl, url, coverUrl, thumbUrl, videoDuration, duration }) => ({
    videoUrl: readText(videoUrl) ?? readText(url),
    coverUrl: readText(coverUrl) ?? readText(thumbUrl),
    videoDuration: readPositive(videoDuration) ?? readPositive(duration),
  }),
  audio: ({ audioUrl, url, audioDuration, duration }) => ({
    audioUrl: readText(audioUrl) ?? readText(url),
    audioDuration: readPositive(audioDuration) ?? readPositive(duration),
  }),
  face: ({ faceIndex, faceData }) => ({
    faceIndex: readPositive(faceIndex),
    faceData: readText(faceData),
  }),
}

const isMediaKind = (type: unknown): type is keyof typeof quotePlaceholders =>
  typeof type === 'string' && Object.hasOwn(quotePlaceholders, type)

/** The quote that a message carries in the data beside it. */
export function parseMessageQuote(cloudCustomData: unknown): MessageQuote | undefined {
  const quote = readObject(recordIn(cloudCustomData)?.quote)
  if (!quote) return
  const kind = isMediaKind(quote.type) ? quote.type : undefined
  const media = withoutAbsent((kind && mediaReaders[kind]?.(quote)) ?? {})
  const { imageUrl, videoUrl, audioUrl, faceData } = media
  const hasMedia = Boolean(imageUrl ?? videoUrl ?? audioUrl ?? faceData)
  const text = trimmedText(quote.text) || (kind && hasMedia ? quotePlaceholders[kind] : '')
  if (!text) return
  return {
    id: trimmedText(quote.id),
    uid: trimmedText(quote.uid),
    user: trimmedText(quote.user),
    text,
    type: kind ?? 'text',
    timestamp: readPositive(quote.timestamp),
    ...media,
  }
}
