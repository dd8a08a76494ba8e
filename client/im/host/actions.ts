import { type ZodRawShape, z } from 'zod'
import { ImAction, ImEventType, type ImFileTransfer } from '@/client/core/im/vocabulary'
import type { ImRequest } from '@/shared/ipc/ImIpc'
import { summarizeConversations } from './conversations'
import { joinChatRoom, joinPublicGroup, listMembers, quitGroup } from './groups'
import type { HostSession } from './HostSession'
import { conversationIDOf, listMessages, revokeMessage } from './history'
import { offering, REMIND_TYPE } from './sdk'
import { sendAudio, sendCustom, sendFace, sendImage, sendText, sendVideo } from './sending'

type Run = (session: HostSession, payload: unknown) => unknown

/** An action with its payload, which is checked before anything else. */
function taking<Shape extends ZodRawShape>(
  shape: Shape,
  run: (session: HostSession, payload: z.infer<z.ZodObject<Shape>>) => unknown,
): Run {
  const schema = z.object(shape)
  return (session, payload) => run(session, schema.parse(payload))
}

const id = z.string().trim().min(1)
const cloudCustomData = z.string().max(1024).optional()
const toPeer = { userID: id, cloudCustomData }
const toGroup = { groupID: id, cloudCustomData, disablePush: z.boolean().optional() }
const text = { text: z.string() }
const face = { index: z.int().min(1).max(255), data: z.string().min(1).max(4096) }
const file = {
  file: z.object({
    name: z.string(),
    type: z.string(),
    bytes: z.custom<ImFileTransfer['bytes']>(ArrayBuffer.isView),
  }),
}
const video = { ...file, duration: z.number().min(1) }
const audio = { ...file, duration: z.number().min(1000) }
const conversation = { conversationKey: id }
const inConversation = { conversationType: z.enum(['C2C', 'GROUP']), conversationId: id }

const actions: Partial<Record<string, Run>> = {
  [ImAction.LOGIN]: taking(
    { sdk_app_id: z.number(), user_id: z.string().min(1), user_sig: z.string().min(1) },
    (session, login) => session.login(login),
  ),
  [ImAction.LOGOUT]: (session) => session.logout(),
  [ImAction.UPDATE_MY_PROFILE]: taking(
    { nick: z.string().trim().optional(), avatar: z.string().trim().optional() },
    async ({ loggedInSdk }, { nick, avatar }) => {
      const profile = { ...(nick && { nick }), ...(avatar && { avatar }) }
      if (nick || avatar) await loggedInSdk.updateMyProfile?.(profile)
    },
  ),

  [ImAction.JOIN_GROUP]: taking({ groupID: id }, (session, { groupID }) =>
    joinChatRoom(session, groupID),
  ),
  [ImAction.JOIN_PUBLIC_GROUP]: taking({ groupID: id }, (session, { groupID }) =>
    joinPublicGroup(session, groupID),
  ),
  [ImAction.QUIT_GROUP]: taking({ groupID: id }, (session, { groupID }) =>
    quitGroup(session, groupID),
  ),
  [ImAction.GET_GROUP_MEMBER_LIST]: taking(
    {
      groupID: id,
      count: z.int().min(1).max(100).optional(),
      offset: z.union([z.int().min(0), z.string()]).optional(),
    },
    listMembers,
  ),

  [ImAction.SEND_GROUP_TEXT]: taking({ ...toGroup, ...text }, sendText),
  [ImAction.SEND_GROUP_TEXT_AT]: taking(
    { ...toGroup, ...text, atUserList: z.array(z.string()).optional() },
    sendText,
  ),
  [ImAction.SEND_C2C_TEXT]: taking({ ...toPeer, ...text }, sendText),
  [ImAction.SEND_GROUP_FACE]: taking({ ...toGroup, ...face }, sendFace),
  [ImAction.SEND_C2C_FACE]: taking({ ...toPeer, ...face }, sendFace),
  [ImAction.SEND_GROUP_IMAGE]: taking({ ...toGroup, ...file }, sendImage),
  [ImAction.SEND_C2C_IMAGE]: taking({ ...toPeer, ...file }, sendImage),
  [ImAction.SEND_GROUP_VIDEO]: taking({ ...toGroup, ...video }, sendVideo),
  [ImAction.SEND_C2C_VIDEO]: taking({ ...toPeer, ...video }, sendVideo),
  [ImAction.SEND_GROUP_AUDIO]: taking({ ...toGroup, ...audio }, sendAudio),
  [ImAction.SEND_C2C_AUDIO]: taking({ ...toPeer, ...audio }, sendAudio),
  [ImAction.SEND_GROUP_CUSTOM]: taking(
    { groupID: id, disablePush: toGroup.disablePush, data: z.string().min(1) },
    sendCustom,
  ),

  [ImAction.GET_MESSAGE_LIST]: taking(
    {
      ...inConversation,
      nextReqMessageID: z.string().trim().optional(),
      count: z.int().min(1).max(50).optional(),
    },
    listMessages,
  ),
  [ImAction.REVOKE_MESSAGE]: taking({ ...inConversation, messageID: id }, revokeMessage),
  [ImAction.DELETE_MESSAGE]: taking(
    { ...inConversation, messageIDList: z.array(id).min(1) },
    async ({ loggedInSdk }, { messageIDList, ...conversation }) => {
      const conversationID = conversationIDOf(conversation)
      const messages = messageIDList.map((ID) => ({ ID, conversationID }))
      await offering(loggedInSdk, 'deleteMessage', '删除消息').deleteMessage(messages)
    },
  ),

  [ImAction.GET_CONVERSATION_LIST]: async ({ loggedInSdk, publicGroups }) => {
    const { data } = await loggedInSdk.getConversationList()
    return { list: summarizeConversations(data.conversationList, publicGroups) }
  },
  [ImAction.SET_MESSAGE_READ]: taking(
    conversation,
    async ({ loggedInSdk, emit }, { conversationKey }) => {
      await loggedInSdk.setMessageRead({ conversationID: conversationKey })
      emit(ImEventType.CONVERSATION_UPDATED, [])
    },
  ),
  [ImAction.PIN_CONVERSATION]: taking(
    { ...conversation, isPinned: z.boolean() },
    async ({ loggedInSdk }, { conversationKey, isPinned }) => {
      const sdk = offering(loggedInSdk, 'pinConversation', '会话置顶')
      await sdk.pinConversation({ conversationID: conversationKey, isPinned })
    },
  ),
  [ImAction.SET_MESSAGE_REMIND_TYPE]: taking(
    { ...conversation, messageRemindType: z.number() },
    async ({ loggedInSdk }, { conversationKey, messageRemindType }) => {
      const type = messageRemindType === 2 ? REMIND_TYPE.DISCARD : REMIND_TYPE.ACCEPT_AND_NOTIFY
      const target = conversationKey.startsWith('GROUP')
        ? { groupID: conversationKey.slice('GROUP'.length) }
        : { userID: conversationKey.replace(/^C2C/i, '') }
      const sdk = offering(loggedInSdk, 'setMessageRemindType', '消息免打扰')
      await sdk.setMessageRemindType({ ...target, messageRemindType: type })
    },
  ),
  [ImAction.DELETE_CONVERSATION]: taking(
    { ...conversation, clearHistoryMessage: z.boolean().default(true) },
    async ({ loggedInSdk }, { conversationKey, clearHistoryMessage }) => {
      const sdk = offering(loggedInSdk, 'deleteConversation', '删除会话')
      await sdk.deleteConversation({ conversationIDList: [conversationKey], clearHistoryMessage })
    },
  ),
}

/** Actions that only act answer {`ok` true}. */
export async function dispatchImAction(
  session: HostSession,
  { action, payload }: ImRequest,
): Promise<unknown> {
  const run = Object.hasOwn(actions, action) && actions[action]
  if (!run) throw new Error(`未知 IM action: ${action}`)
  return (await run(session, payload)) ?? { ok: true }
}
