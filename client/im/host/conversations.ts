import { readFirstText, trimmedText } from '@/client/core/api/readers'
import {
  canonicalSystemNoticeId,
  isSystemNoticeAccount,
  stripGroupPrefix,
} from '@/client/core/im/ids'
import { imMessagePreview } from '@/client/core/im/messages'
import type { ConversationSummary } from '@/client/core/im/vocabulary'
import { isRecord } from '@/shared/utils/isRecord'
import { inListOrder } from '../model/conversationOrder'
import { CONVERSATION_TYPE, ImGroupType, REMIND_TYPE } from './sdk'

type Fields = Record<string, unknown>

const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {})

/** What the conversation list shows: people, notices and work groups, never the groups of rooms. */
export function summarizeConversations(
  conversations: readonly unknown[],
  publicGroups: ReadonlySet<string>,
): ConversationSummary[] {
  return conversations
    .map((conversation) => summarize(fieldsOf(conversation), publicGroups))
    .filter((summary) => summary !== null)
    .sort(inListOrder)
}

function summarize(
  conversation: Fields,
  publicGroups: ReadonlySet<string>,
): ConversationSummary | null {
  const key = trimmedText(conversation.conversationID)
  if (!key || conversation.type === '@TIM#AVCHATROOM') return null

  const user = fieldsOf(conversation.userProfile)
  const group = fieldsOf(conversation.groupProfile)
  const common = {
    conversationKey: key,
    title: readFirstText(user.nick, user.userID, group.name, group.groupID) ?? key,
    unreadCount: Number(conversation.unreadCount) || 0,
    lastMessageTime: secondsOf(fieldsOf(conversation.lastMessage)),
    lastMessagePreview: imMessagePreview(conversation.lastMessage),
    isPinned: conversation.isPinned === true,
    ...(isMuted([conversation, user, group]) && { isMuted: true as const }),
  }

  if (conversation.type === CONVERSATION_TYPE.C2C || key.startsWith('C2C')) {
    const id = trimmedText(user.userID) || key.replace(/^C2C/i, '')
    const isNotice = isSystemNoticeAccount(id)
    return {
      ...common,
      conversationType: 'C2C',
      conversationId: canonicalSystemNoticeId(id),
      kind: isNotice ? 'system' : 'user',
      ...(isNotice && { title: '系统通知' }),
      avatar: trimmedText(user.avatar) || undefined,
    }
  }
  if (conversation.type === CONVERSATION_TYPE.GROUP || key.startsWith('GROUP')) {
    const id = trimmedText(group.groupID) || stripGroupPrefix(key)
    const groupType = trimmedText(group.type) || trimmedText(group.groupType)
    if (publicGroups.has(id) || !isWorkGroupConversation({ groupId: id, groupType })) return null
    return {
      ...common,
      conversationType: 'GROUP',
      conversationId: id,
      kind: 'group',
      avatar: trimmedText(group.avatar) || undefined,
    }
  }
  return null
}

export function isWorkGroupConversation(group: { groupId: string; groupType?: string }): boolean {
  const type = trimmedText(group.groupType)
  return stripGroupPrefix(group.groupId) !== '' && (!type || type === ImGroupType.WORK)
}

/** The SDK tells the time of a message in seconds or in milliseconds. */
function secondsOf({ lastTime, time }: Fields): number | undefined {
  const value = Number(lastTime ?? time)
  if (!Number.isFinite(value) || value <= 0) return undefined
  return Math.floor(value > 1e12 ? value / 1000 : value)
}

function isMuted(records: Fields[]): boolean {
  const type = records.map(({ messageRemindType }) => messageRemindType).find((one) => one != null)
  return type === REMIND_TYPE.DISCARD || type === 'Discard' || type === 2
}
