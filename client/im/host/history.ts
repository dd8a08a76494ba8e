import { buildConversationId } from '@/client/core/im/identity'
import { normalizeImMessage } from '@/client/core/im/messages'
import type { ImConversationType, ImMessageListPage } from '@/client/core/im/vocabulary'
import type { HostSession } from './HostSession'

const pageSize = 15

export interface ConversationRef {
  conversationType: ImConversationType
  conversationId: string
}

export const conversationIDOf = ({ conversationId, conversationType }: ConversationRef): string =>
  buildConversationId(conversationId, conversationType)

export async function listMessages(
  session: HostSession,
  query: ConversationRef & { nextReqMessageID?: string; count?: number },
): Promise<ImMessageListPage> {
  const { nextReqMessageID, count = pageSize } = query
  const { data } = await session.loggedInSdk.getMessageList({
    conversationID: conversationIDOf(query),
    count,
    ...(nextReqMessageID && { nextReqMessageID }),
  })
  for (const message of data.messageList) session.rawMessages.add(message)
  return {
    messageList: data.messageList.map(normalizeImMessage),
    isCompleted: data.isCompleted,
    nextReqMessageID: data.nextReqMessageID ?? '',
  }
}

/** A message that this page hasn't seen may still be among the conversation's newest. */
export async function revokeMessage(
  session: HostSession,
  { messageID, ...conversation }: ConversationRef & { messageID: string },
): Promise<void> {
  const { loggedInSdk, rawMessages } = session
  if (!rawMessages.get(messageID)) await listMessages(session, conversation)
  const message = rawMessages.get(messageID)
  if (!message) throw new Error('消息不存在或已超出可撤回窗口')
  await loggedInSdk.revokeMessage(message)
  rawMessages.delete(messageID)
}
