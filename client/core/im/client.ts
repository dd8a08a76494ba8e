import { askImHost, imRequest, isImWindow, toPeerImUserId } from './session'
import { fileToImTransfer } from './transfer'
import {
  type ConversationSummary,
  ImAction,
  type ImConversationType,
  type ImGroupJoin,
  type ImGroupMemberPage,
  type ImMessageListPage,
  type ImSentMessage,
} from './vocabulary'

export {
  ensureImLogin,
  ensureImLogout,
  getImCredential,
  getImUserId,
  imRequest,
  imStatusMeta,
  imStatusSnapshot,
  refreshImLogin,
  toPeerImUserId,
} from './session'

const toPeer = (action: ImAction, peerId: string, message: object): Promise<ImSentMessage> =>
  imRequest(action, () => ({ userID: toPeerImUserId(peerId), ...message }))

const toGroup = (action: ImAction, groupId: string, message: object): Promise<ImSentMessage> =>
  imRequest(action, { groupID: groupId.trim(), ...message })

async function fileMessage(file: File, localMessageId?: string) {
  return {
    localMessageId: localMessageId?.trim() || undefined,
    file: await fileToImTransfer(file),
  }
}

// Groups

export async function joinImGroup(groupId: string): Promise<void> {
  const groupID = groupId.trim()
  if (isImWindow() && groupID) await imRequest(ImAction.JOIN_GROUP, { groupID })
}

export async function joinPublicImGroup(groupId: string): Promise<ImGroupJoin | null> {
  const groupID = groupId.trim()
  if (!isImWindow() || !groupID) return null
  return imRequest(ImAction.JOIN_PUBLIC_GROUP, { groupID })
}

export async function quitImGroup(groupId: string): Promise<void> {
  const groupID = groupId.trim()
  if (isImWindow() && groupID) await askImHost(ImAction.QUIT_GROUP, { groupID })
}

export const getImGroupMemberList = (query: {
  groupID: string
  count?: number
  offset?: number | string
}): Promise<ImGroupMemberPage> => imRequest(ImAction.GET_GROUP_MEMBER_LIST, query)

// Texts, faces and signals

export const sendC2cTextMessage = (peerId: string, text: string, cloudCustomData?: string) =>
  toPeer(ImAction.SEND_C2C_TEXT, peerId, { text, cloudCustomData })

export const sendGroupTextMessage = (
  groupId: string,
  text: string,
  atUserList?: string[],
  cloudCustomData?: string,
  disablePush?: boolean,
) => {
  const message = { text, atUserList, cloudCustomData, disablePush }
  return toGroup(ImAction.SEND_GROUP_TEXT_AT, groupId, message)
}

export const sendC2cFaceMessage = (
  peerId: string,
  index: number,
  data: string,
  cloudCustomData?: string,
) => toPeer(ImAction.SEND_C2C_FACE, peerId, { index, data, cloudCustomData })

export const sendGroupFaceMessage = (
  groupId: string,
  index: number,
  data: string,
  cloudCustomData?: string,
  disablePush?: boolean,
) => {
  const message = { index, data, cloudCustomData, disablePush }
  return toGroup(ImAction.SEND_GROUP_FACE, groupId, message)
}

export async function sendGroupCustomMessage(
  groupId: string,
  data: string,
  disablePush?: boolean,
): Promise<void> {
  if (!isImWindow() || !groupId.trim() || !data) return
  await toGroup(ImAction.SEND_GROUP_CUSTOM, groupId, { data, disablePush })
}

// Files; a video's duration is in seconds, a voice message's in milliseconds

export const sendC2cImageMessage = async (
  peerId: string,
  file: File,
  localMessageId?: string,
  cloudCustomData?: string,
) => {
  const message = { ...(await fileMessage(file, localMessageId)), cloudCustomData }
  return toPeer(ImAction.SEND_C2C_IMAGE, peerId, message)
}

export const sendGroupImageMessage = async (
  groupId: string,
  file: File,
  localMessageId?: string,
  cloudCustomData?: string,
  disablePush?: boolean,
) => {
  const message = { ...(await fileMessage(file, localMessageId)), cloudCustomData, disablePush }
  return toGroup(ImAction.SEND_GROUP_IMAGE, groupId, message)
}

type TimedFileToPeer = (
  peerId: string,
  file: File,
  duration: number,
  localMessageId?: string,
  cloudCustomData?: string,
) => Promise<ImSentMessage>

const timedFileToPeer =
  (action: ImAction): TimedFileToPeer =>
  async (peerId, file, duration, localMessageId, cloudCustomData) => {
    const message = { ...(await fileMessage(file, localMessageId)), cloudCustomData, duration }
    return toPeer(action, peerId, message)
  }

type TimedFileToGroup = (
  groupId: string,
  file: File,
  duration: number,
  localMessageId?: string,
  cloudCustomData?: string,
  disablePush?: boolean,
) => Promise<ImSentMessage>

const timedFileToGroup =
  (action: ImAction): TimedFileToGroup =>
  async (groupId, file, duration, localMessageId, cloudCustomData, disablePush) => {
    const sent = { cloudCustomData, disablePush, duration }
    return toGroup(action, groupId, { ...(await fileMessage(file, localMessageId)), ...sent })
  }

export const sendC2cVideoMessage = timedFileToPeer(ImAction.SEND_C2C_VIDEO)
export const sendC2cAudioMessage = timedFileToPeer(ImAction.SEND_C2C_AUDIO)
export const sendGroupVideoMessage = timedFileToGroup(ImAction.SEND_GROUP_VIDEO)
export const sendGroupAudioMessage = timedFileToGroup(ImAction.SEND_GROUP_AUDIO)

// Conversations and their messages

interface ConversationRef {
  conversationType: ImConversationType
  conversationId: string
}

export async function getImConversationList(): Promise<ConversationSummary[]> {
  const answer = await imRequest<{ list?: ConversationSummary[] } | undefined>(
    ImAction.GET_CONVERSATION_LIST,
  )
  return answer?.list ?? []
}

export const getImMessageList = (
  query: ConversationRef & { nextReqMessageID?: string; count?: number },
): Promise<ImMessageListPage> =>
  imRequest(ImAction.GET_MESSAGE_LIST, () =>
    query.conversationType === 'C2C'
      ? { ...query, conversationId: toPeerImUserId(query.conversationId) }
      : query,
  )

export async function revokeImMessage(
  message: ConversationRef & { messageID: string },
): Promise<void> {
  await imRequest(ImAction.REVOKE_MESSAGE, message)
}

export async function deleteImMessage(
  messages: ConversationRef & { messageIDList: string[] },
): Promise<void> {
  await imRequest(ImAction.DELETE_MESSAGE, messages)
}

const inConversation = async (action: ImAction, conversationKey: string, change?: object) => {
  await imRequest(action, { conversationKey: conversationKey.trim(), ...change })
}

export const markImConversationRead = (conversationKey: string): Promise<void> =>
  inConversation(ImAction.SET_MESSAGE_READ, conversationKey)

export const pinImConversation = (conversationKey: string, isPinned: boolean): Promise<void> =>
  inConversation(ImAction.PIN_CONVERSATION, conversationKey, { isPinned })

/** 2 mutes the conversation, every other number lets it sound again. */
export const setImMessageRemindType = (
  conversationKey: string,
  messageRemindType: number,
): Promise<void> =>
  inConversation(ImAction.SET_MESSAGE_REMIND_TYPE, conversationKey, { messageRemindType })

export const deleteImConversation = (
  conversationKey: string,
  clearHistoryMessage = true,
): Promise<void> =>
  inConversation(ImAction.DELETE_CONVERSATION, conversationKey, { clearHistoryMessage })
