import { readObject } from '@/client/core/api/readers'
import { getImUserId } from '@/client/core/im/client'
import { parseJsonObject } from '@/client/core/im/customMessage'
import { storedText } from '@/client/core/storage/storedText'

const stored = storedText('lumora:chat-drafts')
const readAll = () => readObject(parseJsonObject(stored.read() ?? '')) ?? {}

/**
 * What is written in a chat and not sent. It outlives the page, which closes with the session:
 * somebody may sign in elsewhere while the user types.
 */
export function storedDraft(conversationId: string) {
  const nameOf = () => `${getImUserId()} ${conversationId}`
  return {
    read(): string | null {
      const draft = readAll()[nameOf()]
      return typeof draft === 'string' ? draft : null
    },
    /** null forgets it. */
    write(draft: string | null): void {
      stored.write(JSON.stringify({ ...readAll(), [nameOf()]: draft ?? undefined }))
    },
  }
}

/** For whoever leaves the computer to others; theirs stay. */
export function forgetDrafts(imUserId: string): void {
  const others = Object.entries(readAll()).filter(([name]) => !name.startsWith(`${imUserId} `))
  stored.write(others.length ? JSON.stringify(Object.fromEntries(others)) : null)
}
