import { isSystemNoticeAccount, SYSTEM_NOTICE_IM_USER_ID } from '@/client/core/im/ids'
import type { ConversationSummary } from '@/client/core/im/vocabulary'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'

const systemNotice = {
  conversationId: SYSTEM_NOTICE_IM_USER_ID,
  conversationType: 'C2C',
  kind: 'system',
  title: '系统通知',
} as const

export function isSystemNoticeConversation(conversation: ConversationSummary): boolean {
  const { kind, conversationType, conversationId, conversationKey } = conversation
  if (kind === 'system') return true
  if (conversationType !== 'C2C') return false
  return (
    isSystemNoticeAccount(conversationId) ||
    isSystemNoticeAccount(conversationKey.replace(/^C2C/i, ''))
  )
}

/**
 * The platform's notices may come from several accounts; the user sees one conversation, in the
 * place of the first and with the largest of their counts.
 */
export function mergeSystemNoticeConversations(
  list: ConversationSummary[],
  { showSystemNotice = true } = {},
): ConversationSummary[] {
  const notices = list.filter(isSystemNoticeConversation)
  if (!showSystemNotice) return list.filter((one) => !notices.includes(one))
  if (notices.length === 0) return [...list, emptyNotice]
  const merged = notices.map(asSystemNotice).reduce(mergeNotices)
  return list.flatMap((one) => {
    if (one === notices[0]) return merged
    return notices.includes(one) ? [] : one
  })
}

const emptyNotice: ConversationSummary = {
  ...systemNotice,
  conversationKey: `C2C${SYSTEM_NOTICE_IM_USER_ID}`,
  avatar: '',
  unreadCount: 0,
  lastMessagePreview: '',
  isPinned: false,
}

const asSystemNotice = (conversation: ConversationSummary): ConversationSummary => ({
  ...conversation,
  ...systemNotice,
  conversationKey:
    conversation.conversationKey.trim() || `C2C${conversation.conversationId.trim()}`,
})

function mergeNotices(one: ConversationSummary, other: ConversationSummary): ConversationSummary {
  const isOneNewer = (one.lastMessageTime ?? 0) > (other.lastMessageTime ?? 0)
  const [older, newer] = isOneNewer ? [other, one] : [one, other]
  return {
    ...older,
    ...withoutAbsent(newer),
    unreadCount: Math.max(one.unreadCount, other.unreadCount),
    isPinned: one.isPinned || other.isPinned,
    isMuted: one.isMuted || other.isMuted,
  }
}
