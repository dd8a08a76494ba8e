import type { ImCheckedPayload } from '@/client/core/im/actions'
import { buildConversationId } from '@/client/core/im/ids'
import { normalizeImMessage } from '@/client/core/im/messages'
import type { ImMessageListPage } from '@/client/core/im/vocabulary'
import type { HostSession } from './HostSession'

const pageSize = 15

export async function listMessages(
  session: HostSession,
  query: ImCheckedPayload<'getMessageList'>,
): Promise<ImMessageListPage> {
  const { conversationId, conversationType, nextReqMessageID, count = pageSize } = query
  const { data } = await session.loggedInSdk.getMessageList({
    conversationID: buildConversationId(conversationId, conversationType),
    count,
    ...(nextReqMessageID && { nextReqMessageID }),
  })
  for (const message of data.messageList) session.rawMessageCache.add(message)
  return {
    messageList: data.messageList.map(normalizeImMessage),
    isCompleted: data.isCompleted,
    nextReqMessageID: data.nextReqMessageID ?? '',
  }
}

/** A message that this page hasn't seen may still be among the conversation's newest. */
export async function revokeMessage(
  session: HostSession,
  { messageID, ...conversation }: ImCheckedPayload<'revokeMessage'>,
): Promise<void> {
  const { loggedInSdk, rawMessageCache } = session
  if (!rawMessageCache.get(messageID)) await listMessages(session, conversation)
  const message = rawMessageCache.get(messageID)
  if (!message) throw new Error('消息不存在或已超出可撤回窗口')
  await loggedInSdk.revokeMessage(message)
  rawMessageCache.delete(messageID)
}
