import {
  imTransferToFile,
  validateImAudioFile,
  validateImImageFile,
  validateImVideoFile,
} from '@/client/core/im/fileTransfer'
import { clampImText, isBlankText, normalizeImMessage } from '@/client/core/im/messages'
import { ImEventType, type ImFileTransfer, type ImSentMessage } from '@/client/core/im/vocabulary'
import type { HostSession } from './HostSession'
import { CONVERSATION_TYPE, type ImSdk, offering } from './sdk'

/** To one user or to a group, by the id that is there. */
interface Target {
  userID?: string
  groupID?: string
  disablePush?: boolean
  cloudCustomData?: string
}

type SdkMessage = Parameters<ImSdk['sendMessage']>[0]

function draftFor<Payload>({ userID, groupID, cloudCustomData }: Target, payload: Payload) {
  const { C2C, GROUP } = CONVERSATION_TYPE
  return {
    to: groupID ?? userID ?? '',
    conversationType: groupID === undefined ? C2C : GROUP,
    payload,
    ...(cloudCustomData && { cloudCustomData }),
  }
}

async function deliver(sdk: ImSdk, message: SdkMessage, { groupID, disablePush }: Target) {
  const quiet = groupID !== undefined && disablePush
  const options = quiet ? { offlinePushInfo: { disablePush: true } } : undefined
  const { data } = await sdk.sendMessage(message, options)
  return data.message as object
}

/** The windows hear of an own message as of any other. */
async function sendVisibly(
  session: HostSession,
  message: SdkMessage,
  target: Target,
): Promise<ImSentMessage> {
  const sent = await deliver(session.loggedInSdk, message, target)
  session.rawMessageCache.add(sent)
  const normalized = normalizeImMessage(sent)
  session.emit(ImEventType.MESSAGE_RECEIVED, [normalized])
  return { message: normalized }
}

export function sendText(
  session: HostSession,
  message: Target & { text: string; atUserList?: string[] },
): Promise<ImSentMessage> {
  const sdk = session.loggedInSdk
  const text = clampImText(message.text)
  if (isBlankText(text)) throw new Error('消息不能为空')
  const { atUserList } = message
  const created =
    atUserList?.length && sdk.createTextAtMessage
      ? sdk.createTextAtMessage(draftFor(message, { text, atUserList }))
      : sdk.createTextMessage(draftFor(message, { text }))
  return sendVisibly(session, created, message)
}

export function sendFace(
  session: HostSession,
  message: Target & { index: number; data: string },
): Promise<ImSentMessage> {
  const sdk = offering(session.loggedInSdk, 'createFaceMessage', '表情消息')
  const { index, data } = message
  const created = sdk.createFaceMessage(draftFor(message, { index, data }))
  return sendVisibly(session, created, message)
}

/** Signals stay out of the windows' chats, also those that this client sends. */
export async function sendCustom(
  session: HostSession,
  message: Target & { data: string },
): Promise<void> {
  const sdk = offering(session.loggedInSdk, 'createCustomMessage', '自定义消息')
  const payload = { data: message.data, description: '', extension: '' }
  await deliver(sdk, sdk.createCustomMessage(draftFor(message, payload)), message)
}

type FileMessage = Target & { file: ImFileTransfer }

const fileSender =
  <Message extends FileMessage & { duration?: number }>(
    check: (file: File) => void,
    creator: 'createImageMessage' | 'createVideoMessage' | 'createAudioMessage',
    what: string,
  ) =>
  (session: HostSession, message: Message): Promise<ImSentMessage> => {
    const file = imTransferToFile(message.file)
    check(file)
    const sdk = offering(session.loggedInSdk, creator, what)
    // The SDK reads the length of a video or voice message from the file itself.
    const payload = { file: Object.assign(file, { duration: message.duration }) }
    return sendVisibly(session, sdk[creator](draftFor(message, payload)), message)
  }

type TimedFileMessage = FileMessage & { duration: number }

export const sendImage = fileSender<FileMessage>(
  validateImImageFile,
  'createImageMessage',
  '图片消息',
)
export const sendVideo = fileSender<TimedFileMessage>(
  validateImVideoFile,
  'createVideoMessage',
  '视频消息',
)
export const sendAudio = fileSender<TimedFileMessage>(
  validateImAudioFile,
  'createAudioMessage',
  '语音消息',
)
