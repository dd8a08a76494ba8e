import { MESSAGE_TYPE } from './constants'

/** A message before it is sent. */
export interface Draft<Payload> {
  to: string
  conversationType: string
  payload: Payload
  cloudCustomData?: string
}

export interface Message extends Draft<Partial<FilePayload>> {
  type: string
}

/** The file carries the length of its picture (seconds) or sound (milliseconds). */
export interface FilePayload {
  file: File & { duration?: number }
}

const creator =
  <Payload extends object>(type: string) =>
  (draft: Draft<Payload>): Message => ({ ...draft, type })

export const messageCreators = {
  createTextMessage: creator<{ text: string }>(MESSAGE_TYPE.TEXT),
  createTextAtMessage: creator<{ text: string; atUserList: string[] }>(MESSAGE_TYPE.TEXT),
  createFaceMessage: creator<{ index: number; data: string }>(MESSAGE_TYPE.FACE),
  createImageMessage: creator<FilePayload>(MESSAGE_TYPE.IMAGE),
  createVideoMessage: creator<FilePayload>(MESSAGE_TYPE.VIDEO),
  createAudioMessage: creator<FilePayload>(MESSAGE_TYPE.SOUND),
  createCustomMessage: creator<{ data: string; description: string; extension: string }>(
    MESSAGE_TYPE.CUSTOM,
  ),
}
