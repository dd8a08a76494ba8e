import {
  sendC2cAudioMessage,
  sendC2cFaceMessage,
  sendC2cImageMessage,
  sendC2cTextMessage,
  sendC2cVideoMessage,
  sendGroupAudioMessage,
  sendGroupFaceMessage,
  sendGroupImageMessage,
  sendGroupTextMessage,
  sendGroupVideoMessage,
} from '@/client/core/im/client'
import { normalizeAtUserList } from '@/client/core/im/ids'
import { isBlankText, trimChatText } from '@/client/core/im/messages'
import type { ImConversationType, ImSentMessage } from '@/client/core/im/vocabulary'
import { readFace } from '../emoji/faces'
import {
  type ChatMediaKind,
  cachedMediaDuration,
  filterMediaFilesOfKind,
  getMediaDuration,
} from '../media/chatMedia'
import { sentFiles } from '../media/sentFiles'
import type { ComposerSendPayload, MessageContent } from '../model/chatTypes'
import { faceContent } from './contents'
import { audioOf, imageOf } from './payloads'

/** Where a message goes. */
interface ChatAddress {
  type: ImConversationType
  /** The peer's or the group's. */
  id: string
  /** Nobody's phone rings for it; only in groups. */
  quiet?: boolean
}

/** A message that the user sends. */
export interface OutgoingMessage {
  atUserIds?: string[]
  isFile?: true
  /** What is shown of it until it has arrived. */
  preview: () => MessageContent
  send: (to: ChatAddress, localId: string, customData: string) => Promise<ImSentMessage>
}

const toGroup = {
  text: sendGroupTextMessage,
  face: sendGroupFaceMessage,
  image: sendGroupImageMessage,
  video: sendGroupVideoMessage,
  audio: sendGroupAudioMessage,
}
const senders: Record<ImConversationType, typeof toGroup> = {
  GROUP: toGroup,
  C2C: {
    text: (peerId, text, _mentioned, customData) => sendC2cTextMessage(peerId, text, customData),
    face: sendC2cFaceMessage,
    image: sendC2cImageMessage,
    video: sendC2cVideoMessage,
    audio: sendC2cAudioMessage,
  },
}

const previews: Record<ChatMediaKind, (url: string, duration?: number) => MessageContent> = {
  image: (url) => imageOf(url),
  video: (url, duration) => ({ type: 'video', url, duration }),
  audio: (url, duration = 0) => audioOf(url, duration / 1000),
}

const fileMessages = (files: readonly File[], kind: ChatMediaKind): OutgoingMessage[] =>
  filterMediaFilesOfKind(files, kind)
    .filter((file) => !sentFiles.has(file))
    .map((file) => ({
      isFile: true,
      preview: () => previews[kind](URL.createObjectURL(file), cachedMediaDuration(file)),
      async send({ type, id, quiet }, ...more) {
        const sender = senders[type]
        const sent =
          kind === 'image'
            ? await sender.image(id, file, ...more, quiet)
            : await sender[kind](id, file, await getMediaDuration(file, kind), ...more, quiet)
        sentFiles.add(file)
        return sent
      },
    }))

function textMessage(text: string, mentioned?: readonly string[]): OutgoingMessage {
  const atUserIds = normalizeAtUserList(mentioned)
  return {
    atUserIds,
    preview: () => ({ type: 'text', text }),
    send: ({ type, id, quiet }, _localId, customData) =>
      senders[type].text(id, text, atUserIds, customData, quiet),
  }
}

export const hasFiles = (messages: readonly OutgoingMessage[]): boolean =>
  messages.some(({ isFile }) => isFile)

/** In the order in which they are sent. */
export function composedMessages(composed: Partial<ComposerSendPayload>): OutgoingMessage[] {
  const { text = '', atUserIds, images = [], videos = [], audios = [] } = composed
  return [
    ...fileMessages(images, 'image'),
    ...fileMessages(videos, 'video'),
    ...fileMessages(audios, 'audio'),
    ...(!isBlankText(text) ? [textMessage(trimChatText(text), atUserIds)] : []),
  ]
}

/** None for an emoji that isn't offered any more. */
export function faceMessage(index: number, data: string): OutgoingMessage[] {
  const content = faceContent(readFace(index, data), true)
  if (content.type === 'emoji-unsupported') return []
  return [
    {
      preview: () => content,
      send: ({ type, id, quiet }, _localId, customData) =>
        senders[type].face(id, index, data, customData, quiet),
    },
  ]
}
