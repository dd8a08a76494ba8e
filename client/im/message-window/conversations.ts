import { buildConversationId, isSameImUser, toImUserIdLike } from '@/client/core/im/ids'
import type { ConversationSummary, ImConversationType } from '@/client/core/im/vocabulary'
import { formatChatTime } from '../chat/chatTime'

export type MessageWindowTab = 'chat' | 'group'

/** Unread messages by tab. */
export type TabUnreadCounts = Record<MessageWindowTab, number>

/** A conversation as the list shows it. */
export interface ConversationEntry extends ConversationSummary {
  /** Further keys of the same peer. */
  aliasConversationKeys?: string[]
  /** Only of groups. */
  memberCount?: number
}

/** A conversation to be opened, listed or not. */
export interface ConversationTarget {
  conversationId: string
  conversationType: ImConversationType
  kind: ConversationEntry['kind']
  title?: string
  avatar?: string
  memberCount?: number
}

/** Whatever is done to a conversation is done under each of them. */
export const allConversationKeys = (entry: ConversationEntry): string[] => [
  entry.conversationKey,
  ...(entry.aliasConversationKeys ?? []),
]

/**
 * A peer may be listed under several forms of an id, and the platform's notices come from several
 * accounts: the user sees one conversation, whose id is written as the own one.
 */
export function dedupeConversations(
  list: readonly ConversationSummary[],
  ownId: string,
): ConversationEntry[] {
  // What is listed twice under one key has its unread messages once.
  const listings = new Map(list.map((entry) => [entry.conversationKey, entry]))
  const shown = new Map<string, ConversationEntry>()
  for (const listing of listings.values()) {
    const { conversationType, conversationId: id } = listing
    const conversationId = conversationType === 'C2C' ? toImUserIdLike(id, ownId) : id
    const other = shown.get(conversationId)
    const entry = { ...listing, conversationId }
    shown.set(conversationId, other ? mergeConversations(entry, other) : entry)
  }
  return [...shown.values()]
}

function mergeConversations(one: ConversationEntry, another: ConversationEntry): ConversationEntry {
  const isOwnForm = one.conversationKey === buildConversationId(one.conversationId, 'C2C')
  const [base, other] = isOwnForm ? [one, another] : [another, one]
  const isOneNewer = (one.lastMessageTime ?? 0) > (another.lastMessageTime ?? 0)
  const [older, newer] = isOneNewer ? [another, one] : [one, another]
  return {
    ...withKnownName(base, other),
    lastMessageTime: newer.lastMessageTime,
    lastMessagePreview: newer.lastMessagePreview || older.lastMessagePreview,
    // Every notice account tells of the same notices.
    unreadCount:
      base.kind === 'system'
        ? Math.max(one.unreadCount, another.unreadCount)
        : one.unreadCount + another.unreadCount,
    isPinned: one.isPinned || another.isPinned,
    isMuted: one.isMuted || another.isMuted,
    aliasConversationKeys: [...(base.aliasConversationKeys ?? []), ...allConversationKeys(other)],
  }
}

/** Until the messaging service knows a profile, it names a conversation by its id. */
export function withKnownName(
  entry: ConversationEntry,
  known: ConversationEntry | undefined,
): ConversationEntry {
  if (!known) return entry
  const { title, conversationId, conversationKey, avatar } = entry
  const isNamed = title !== conversationKey && !isSameImUser(title, conversationId)
  return { ...entry, title: isNamed ? title : known.title, avatar: avatar || known.avatar }
}

export function isFound(entry: ConversationEntry, keyword: string): boolean {
  const { title, conversationId, conversationKey, lastMessagePreview, kind } = entry
  const sought = keyword.trim().toLowerCase()
  return [title, conversationId, conversationKey, lastMessagePreview, kind].some((text) =>
    text.toLowerCase().includes(sought),
  )
}

/** "09:07" today, "03-05" on other days. */
export const formatConversationTime = (time?: number): string => formatChatTime(time).slice(0, 5)
