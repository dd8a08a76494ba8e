import { pending } from '@/client/core/pending'
import type { ChatMessage, MessageQuote } from '../model/chatTypes'

/** None for messages that can't be quoted, such as cards. */
export const buildMessageQuote = pending(
  (_message: ChatMessage): MessageQuote | undefined => undefined,
)
