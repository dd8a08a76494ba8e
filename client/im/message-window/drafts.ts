import { getImUserId } from '@/client/core/im/client'
import { storedText } from '@/client/core/storage/storedText'

/**
 * What is written in a chat and not sent. It outlives the window, which closes with the session:
 * somebody may sign in elsewhere while the user types.
 */
export const storedDraft = (conversationId: string) =>
  storedText(`lumora:chat-draft:${getImUserId()}:${conversationId}`)
