import type { ConversationSummary } from '@/client/core/im/vocabulary'

/** For sorting: pinned ones first, then by their newest message. */
export const inListOrder = (one: ConversationSummary, other: ConversationSummary): number =>
  Number(other.isPinned) - Number(one.isPinned) ||
  (other.lastMessageTime ?? 0) - (one.lastMessageTime ?? 0)
