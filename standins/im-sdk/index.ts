import { type Message, messageCreators } from './messages'
import { Session } from './Session'

export { CONVERSATION_TYPE, EVENT, GROUP_TYPE, REMIND_TYPE } from './constants'

interface GroupMembersQuery {
  groupID: string
  count: number
  offset?: number | string
}

interface MessagesQuery {
  conversationID: string
  nextReqMessageID?: string
  count: number
}

interface MessagesPage {
  messageList: object[]
  isCompleted: boolean
  nextReqMessageID: string
}

type RemindTarget = { groupID: string } | { userID: string }

/** A messaging client that talks to the local platform. */
export function create({ SDKAppID }: { SDKAppID: number }) {
  const session = new Session()
  return {
    ...messageCreators,
    on: session.on.bind(session),
    off: session.off.bind(session),
    /** This client writes no log of its own. */
    setLogLevel: (_level: number) => undefined,

    getLoginUser: () => session.userId,
    login: (user: { userID: string; userSig: string }) =>
      session.open({ appId: SDKAppID, ...user }),
    logout: async () => session.close(),
    destroy: async () => session.close(),

    async sendMessage(
      message: Message,
      _options?: { offlinePushInfo: { disablePush: boolean } },
    ): Promise<{ data: { message: unknown } }> {
      const { file } = message.payload
      if (!file) return session.call('sendMessage', message)
      const { name, type, size, duration } = file
      const announced = { ...message, payload: { file: { name, type, size, duration } } }
      return session.call('sendMessage', announced, await file.arrayBuffer())
    },
    getMessageList: (query: MessagesQuery) => session.call<MessagesPage>('getMessageList', query),
    revokeMessage: (message: object) => session.call('revokeMessage', message),
    deleteMessage: (messages: { ID: string; conversationID: string }[]) =>
      session.call('deleteMessage', messages),

    joinGroup: (group: { groupID: string; type: string }) => session.call('joinGroup', group),
    quitGroup: (groupID: string) => session.call('quitGroup', { groupID }),
    getGroupMemberList: (query: GroupMembersQuery) =>
      session.call<{ memberList: unknown[]; offset: number }>('getGroupMemberList', query),

    getConversationList: () => session.call<{ conversationList: unknown[] }>('getConversationList'),
    setMessageRead: (conversation: { conversationID: string }) =>
      session.call('setMessageRead', conversation),
    pinConversation: (change: { conversationID: string; isPinned: boolean }) =>
      session.call('pinConversation', change),
    setMessageRemindType: (change: RemindTarget & { messageRemindType: string }) =>
      session.call('setMessageRemindType', change),
    deleteConversation: (conversations: {
      conversationIDList: string[]
      clearHistoryMessage: boolean
    }) => session.call('deleteConversation', conversations),
  }
}
