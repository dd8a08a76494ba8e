import { buildConversationId } from '@/client/core/im/ids'
import type { ConversationSummary, NormalizedImMessage } from '@/client/core/im/vocabulary'

/**
 * Conversations that the user has just read here, by key, and until when that counts: the messaging
 * service goes on reporting them as unread for a moment.
 */
const readUntil = new Map<string, number>()

export function markRecentlyRead(key: string, duration = 10_000): void {
  if (key.trim()) readUntil.set(key.trim(), performance.now() + Math.max(0, duration))
}

export function forgetRecentlyRead(key: string): void {
  readUntil.delete(key.trim())
}

export function isRecentlyRead(key: string, now = performance.now()): boolean {
  const until = readUntil.get(key.trim())
  if (until === undefined) return false
  if (until <= now) readUntil.delete(key.trim())
  return until > now
}

/** A conversation in which somebody else has written is unread again. */
export function clearRecentlyReadOnIncoming(messages: NormalizedImMessage[]): void {
  for (const message of messages) {
    if (!message.isSelf && message.flow !== 'out') forgetRecentlyRead(conversationKeyOf(message))
  }
}

export const applyRecentlyReadSuppression = (list: ConversationSummary[]): ConversationSummary[] =>
  list.map((conversation) => {
    const { conversationKey, conversationId, conversationType, unreadCount } = conversation
    const key = conversationKey.trim() || buildConversationId(conversationId, conversationType)
    return unreadCount !== 0 && isRecentlyRead(key)
      ? { ...conversation, unreadCount: 0 }
      : conversation
  })

function conversationKeyOf(message: NormalizedImMessage): string {
  const { conversationID, conversationType, groupID, from, to } = message
  if (conversationID) return conversationID
  const isGroup = groupID || conversationType?.toUpperCase().includes('GROUP')
  return isGroup
    ? buildConversationId(groupID || to, 'GROUP')
    : buildConversationId(from || to, 'C2C')
}
