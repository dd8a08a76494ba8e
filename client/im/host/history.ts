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

/** More of a conversation's newest messages than somebody can still take back. */
const mostPages = 10

/** This page may have begun after the message was sent: then it's among the newest. */
export async function revokeMessage(
  session: HostSession,
  { messageID, ...conversation }: ImCheckedPayload<'revokeMessage'>,
): Promise<void> {
  const { loggedInSdk, rawMessageCache } = session
  let nextReqMessageID: string | undefined
  for (let page = 0; page < mostPages && !rawMessageCache.get(messageID); page++) {
    const answer = await listMessages(session, { ...conversation, count: 50, nextReqMessageID })
    if (answer.isCompleted) break
    nextReqMessageID = answer.nextReqMessageID
  }
  const message = rawMessageCache.get(messageID)
  if (!message) throw new Error('消息不存在或已超出可撤回窗口')
  await loggedInSdk.revokeMessage(message)
  rawMessageCache.delete(messageID)
}
