import {
  type ImActionName,
  type ImAnswer,
  type ImCheckedPayload,
  imActions,
} from '@/client/core/im/actions'
import { buildConversationId } from '@/client/core/im/ids'
import { ImAction, ImEventType } from '@/client/core/im/vocabulary'
import type { ImRequest } from '@/shared/ipc/ImIpc'
import { summarizeConversations } from './conversations'
import { joinChatRoom, joinPublicGroup, listMembers, quitGroup } from './groups'
import type { HostSession } from './HostSession'
import { listMessages, revokeMessage } from './history'
import { offering, REMIND_TYPE } from './sdk'
import { sendAudio, sendCustom, sendFace, sendImage, sendText, sendVideo } from './sending'

type Handler<Name extends ImActionName> = (
  session: HostSession,
  payload: ImCheckedPayload<Name>,
) => ImAnswer<Name> | Promise<ImAnswer<Name>>

const handlers: { [Name in ImActionName]: Handler<Name> } = {
  [ImAction.LOGIN]: (session, login) => session.login(login),
  [ImAction.LOGOUT]: (session) => session.logout(),
  async [ImAction.UPDATE_MY_PROFILE]({ loggedInSdk }, { nick, avatar }) {
    const profile = { ...(nick && { nick }), ...(avatar && { avatar }) }
    if (nick || avatar) await loggedInSdk.updateMyProfile?.(profile)
  },

  [ImAction.JOIN_GROUP]: joinChatRoom,
  [ImAction.JOIN_PUBLIC_GROUP]: joinPublicGroup,
  [ImAction.QUIT_GROUP]: quitGroup,
  [ImAction.GET_GROUP_MEMBER_LIST]: listMembers,

  [ImAction.SEND_GROUP_TEXT]: sendText,
  [ImAction.SEND_GROUP_TEXT_AT]: sendText,
  [ImAction.SEND_C2C_TEXT]: sendText,
  [ImAction.SEND_GROUP_FACE]: sendFace,
  [ImAction.SEND_C2C_FACE]: sendFace,
  [ImAction.SEND_GROUP_IMAGE]: sendImage,
  [ImAction.SEND_C2C_IMAGE]: sendImage,
  [ImAction.SEND_GROUP_VIDEO]: sendVideo,
  [ImAction.SEND_C2C_VIDEO]: sendVideo,
  [ImAction.SEND_GROUP_AUDIO]: sendAudio,
  [ImAction.SEND_C2C_AUDIO]: sendAudio,
  [ImAction.SEND_GROUP_CUSTOM]: sendCustom,

  [ImAction.GET_MESSAGE_LIST]: listMessages,
  [ImAction.REVOKE_MESSAGE]: revokeMessage,
  async [ImAction.DELETE_MESSAGE]({ loggedInSdk }, message) {
    const conversationID = buildConversationId(message.conversationId, message.conversationType)
    const messages = message.messageIDList.map((ID) => ({ ID, conversationID }))
    await offering(loggedInSdk, 'deleteMessage', '删除消息').deleteMessage(messages)
  },

  async [ImAction.GET_CONVERSATION_LIST]({ loggedInSdk, publicGroups }) {
    const { data } = await loggedInSdk.getConversationList()
    return { list: summarizeConversations(data.conversationList, publicGroups) }
  },
  async [ImAction.SET_MESSAGE_READ]({ loggedInSdk, emit }, { conversationKey }) {
    await loggedInSdk.setMessageRead({ conversationID: conversationKey })
    emit(ImEventType.CONVERSATION_UPDATED, [])
  },
  async [ImAction.PIN_CONVERSATION]({ loggedInSdk }, { conversationKey, isPinned }) {
    const sdk = offering(loggedInSdk, 'pinConversation', '会话置顶')
    await sdk.pinConversation({ conversationID: conversationKey, isPinned })
  },
  async [ImAction.SET_MESSAGE_REMIND_TYPE](
    { loggedInSdk },
    { conversationKey, messageRemindType },
  ) {
    const type = messageRemindType === 2 ? REMIND_TYPE.DISCARD : REMIND_TYPE.ACCEPT_AND_NOTIFY
    const target = conversationKey.startsWith('GROUP')
      ? { groupID: conversationKey.slice('GROUP'.length) }
      : { userID: conversationKey.replace(/^C2C/i, '') }
    const sdk = offering(loggedInSdk, 'setMessageRemindType', '消息免打扰')
    await sdk.setMessageRemindType({ ...target, messageRemindType: type })
  },
  async [ImAction.DELETE_CONVERSATION]({ loggedInSdk }, { conversationKey, clearHistoryMessage }) {
    const sdk = offering(loggedInSdk, 'deleteConversation', '删除会话')
    await sdk.deleteConversation({ conversationIDList: [conversationKey], clearHistoryMessage })
  },
}

const isHandled = (action: string): action is ImActionName => Object.hasOwn(handlers, action)

/** Checks the payload before anything else. Actions that only act answer {`ok` true}. */
export async function dispatchImAction(
  session: HostSession,
  { action, payload }: ImRequest,
): Promise<unknown> {
  if (!isHandled(action)) throw new Error(`未知 IM action: ${action}`)
  // Each handler takes what its own schema gives, which the compiler can't see for all at once.
  const handle = handlers[action] as (session: HostSession, checked: unknown) => unknown
  return (await handle(session, imActions[action].payload?.parse(payload))) ?? { ok: true }
}
