/*
 * Turns messaging calls into requests: a function shapes its arguments into a payload and hands
 * it, with an ImAction, to imRequest, or to askImHost for quitting a group. Peer ids pass through
 * addressOf, which logs in first when the own account is still unknown; the group functions trim
 * their ids instead. Files are read into byte records by fileMessage before they are sent.
 * Joining, quitting and custom group messages resolve quietly without a request when isImWindow()
 * is false or the id is blank, while the other functions call imRequest without that check.
 */
import type { ImPayload } from './actions'
import { mapImError } from './errors'
import { fileToImTransfer } from './fileTransfer'
import {
  askImHost,
  ensureImLogin,
  getImUserId,
  imRequest,
  isImWindow,
  toPeerImUserId,
} from './session'
import { type ConversationSummary, ImAction, type ImGroupJoin } from './vocabulary'

export {
  ensureImLogin,
  ensureImLogout,
  getImCredential,
  getImUserId,
  toPeerImUserId,
} from './session'
export { imStatusMeta as imStatusSnapshot } from './store'

/** How a peer is addressed depends on the own account, which only the first login tells. */
async function addressOf(peerId: string): Promise<string> {
  // With an own id at hand no login is attempted. Otherwise the login must finish before
  // toPeerImUserId runs. Callers await this while building the payload, so a failed login rejects
  // with the error from mapImError and nothing is sent.
  if (!getImUserId()) {
    await ensureImLogin().catch((failure) => {
      throw mapImError(failure)
    })
  }
  return toPeerImUserId(peerId)
}

// Groups

export async function joinImGroup(groupId: string): Promise<void> {
  const groupID = groupId.trim()
  // Resolves the same way whether the join was sent or skipped, so a caller can't tell the two
  // apart.
  if (isImWindow() && groupID) await imRequest(ImAction.JOIN_GROUP, { groupID })
}

export async function joinPublicImGroup(groupId: string): Promise<ImGroupJoin | null> {
  const groupID = groupId.trim()
  // Null here means that nothing was asked; a request that fails rejects instead.
  if (!isImWindow() || !groupID) return null
  return imRequest(ImAction.JOIN_PUBLIC_GROUP, { groupID })
}

export async function quitImGroup(groupId: string): Promise<void> {
  const groupID = groupId.trim()
  if (isImWindow() && groupID) await askImHost(ImAction.QUIT_GROUP, { groupID })
}

export const getImGroupMemberList = (query: ImPayload<'getGroupMemberList'>) =>
  imRequest(ImAction.GET_GROUP_MEMBER_LIST, query)

// Texts, faces and signals

export const sendC2cTextMessage = async (peerId: string, text: string, cloudCustomData?: string) =>
  imRequest(ImAction.SEND_C2C_TEXT, { userID: await addressOf(peerId), text, cloudCustomData })

export const sendGroupTextMessage = (
  groupId: string,
  text: string,
  atUserList?: string[],
  cloudCustomData?: string,
  disablePush?: boolean,
) =>
  imRequest(ImAction.SEND_GROUP_TEXT_AT, {
    groupID: groupId.trim(),
    text,
    atUserList,
    cloudCustomData,
    disablePush,
  })

export const sendC2cFaceMessage = async (
  peerId: string,
  index: number,
  data: string,
  cloudCustomData?: string,
) =>
  imRequest(ImAction.SEND_C2C_FACE, {
    userID: await addressOf(peerId),
    index,
    data,
    cloudCustomData,
  })

export const sendGroupFaceMessage = (
  groupId: string,
  index: number,
  data: string,
  cloudCustomData?: string,
  disablePush?: boolean,
) =>
  imRequest(ImAction.SEND_GROUP_FACE, {
    groupID: groupId.trim(),
    index,
    data,
    cloudCustomData,
    disablePush,
  })

export async function sendGroupCustomMessage(
  groupId: string,
  data: string,
  disablePush?: boolean,
): Promise<void> {
  const groupID = groupId.trim()
  // Empty data is dropped like a blank group id, but data made of spaces alone still goes out,
  // since only the id is trimmed.
  if (!isImWindow() || !groupID || !data) return
  await imRequest(ImAction.SEND_GROUP_CUSTOM, { groupID, data, disablePush })
}

// Files; a video's duration is in seconds, a voice message's in milliseconds

async function fileMessage(file: File, localMessageId?: string) {
  // A blank localMessageId becomes undefined rather than an empty id: ' m1 ' is sent as 'm1', '  '
  // as undefined.
  return {
    localMessageId: localMessageId?.trim() || undefined,
    file: await fileToImTransfer(file),
  }
}

/**
 * The file is read before the address is looked up, so an unreadable file rejects without a login
 * being tried.
 */
export const sendC2cImageMessage = async (
  peerId: string,
  file: File,
  localMessageId?: string,
  cloudCustomData?: string,
) =>
  imRequest(ImAction.SEND_C2C_IMAGE, {
    ...(await fileMessage(file, localMessageId)),
    userID: await addressOf(peerId),
    cloudCustomData,
  })

export const sendGroupImageMessage = async (
  groupId: string,
  file: File,
  localMessageId?: string,
  cloudCustomData?: string,
  disablePush?: boolean,
) =>
  imRequest(ImAction.SEND_GROUP_IMAGE, {
    ...(await fileMessage(file, localMessageId)),
    groupID: groupId.trim(),
    cloudCustomData,
    disablePush,
  })

/**
 * Binds the action once, so that video and voice share one sender. The duration passes through
 * unconverted: a clip of 3 seconds must be given as 3 for SEND_C2C_VIDEO and as 3000 for
 * SEND_C2C_AUDIO.
 */
const timedFileToPeer =
  (action: typeof ImAction.SEND_C2C_VIDEO | typeof ImAction.SEND_C2C_AUDIO) =>
  async (
    peerId: string,
    file: File,
    duration: number,
    localMessageId?: string,
    cloudCustomData?: string,
  ) =>
    imRequest(action, {
      ...(await fileMessage(file, localMessageId)),
      userID: await addressOf(peerId),
      duration,
      cloudCustomData,
    })

/**
 * Works like timedFileToPeer, but a group id needs no login to be addressed, and disablePush can
 * be passed along.
 */
const timedFileToGroup =
  (action: typeof ImAction.SEND_GROUP_VIDEO | typeof ImAction.SEND_GROUP_AUDIO) =>
  async (
    groupId: string,
    file: File,
    duration: number,
    localMessageId?: string,
    cloudCustomData?: string,
    disablePush?: boolean,
  ) =>
    imRequest(action, {
      ...(await fileMessage(file, localMessageId)),
      groupID: groupId.trim(),
      duration,
      cloudCustomData,
      disablePush,
    })

export const sendC2cVideoMessage = timedFileToPeer(ImAction.SEND_C2C_VIDEO)
export const sendC2cAudioMessage = timedFileToPeer(ImAction.SEND_C2C_AUDIO)
export const sendGroupVideoMessage = timedFileToGroup(ImAction.SEND_GROUP_VIDEO)
export const sendGroupAudioMessage = timedFileToGroup(ImAction.SEND_GROUP_AUDIO)

// Conversations and their messages

export async function getImConversationList(): Promise<ConversationSummary[]> {
  const answer = await imRequest(ImAction.GET_CONVERSATION_LIST)
  return answer.list
}

export async function getImMessageList(query: ImPayload<'getMessageList'>) {
  // Only a C2C id depends on the own account, so only that branch may log in; any other id goes
  // out exactly as given. The new conversationId has to follow the spread, or the caller's
  // unaddressed id would overwrite it.
  const { conversationType, conversationId } = query
  return imRequest(ImAction.GET_MESSAGE_LIST, {
    ...query,
    conversationId: conversationType === 'C2C' ? await addressOf(conversationId) : conversationId,
  })
}

export const revokeImMessage = (message: ImPayload<'revokeMessage'>) =>
  imRequest(ImAction.REVOKE_MESSAGE, message)

export const deleteImMessage = (messages: ImPayload<'deleteMessage'>) =>
  imRequest(ImAction.DELETE_MESSAGE, messages)

/**
 * The key is only trimmed, not addressed as in getImMessageList, so the caller must pass the
 * finished key.
 */
export const markImConversationRead = (conversationKey: string) =>
  imRequest(ImAction.SET_MESSAGE_READ, { conversationKey: conversationKey.trim() })

export const pinImConversation = (conversationKey: string, isPinned: boolean) =>
  imRequest(ImAction.PIN_CONVERSATION, { conversationKey: conversationKey.trim(), isPinned })

/** 2 mutes the conversation, every other number lets it sound again. */
export const setImMessageRemindType = (conversationKey: string, messageRemindType: number) =>
  imRequest(ImAction.SET_MESSAGE_REMIND_TYPE, {
    conversationKey: conversationKey.trim(),
    messageRemindType,
  })

/**
 * Leaving out the second argument asks for the history to be cleared too; a caller that wants to
 * keep it must pass false.
 */
export const deleteImConversation = (conversationKey: string, clearHistoryMessage = true) =>
  imRequest(ImAction.DELETE_CONVERSATION, {
    conversationKey: conversationKey.trim(),
    clearHistoryMessage,
  })
