import { kickTypeOf } from '@/client/core/im/events'
import { imMessageIdOf, normalizeImMessage } from '@/client/core/im/messages'
import { ImEventType } from '@/client/core/im/vocabulary'
import type { HostSession } from './HostSession'
import { EVENT, type ImSdk } from './sdk'

const listOf = (data: unknown) => (Array.isArray(data) ? data : [])

/** Tells the windows what the SDK reports; answers the function that ends it. */
export function followSdk(sdk: ImSdk, session: HostSession): () => void {
  const { emit, rawMessageCache } = session

  /** Without the list, which may be long: whoever hears of it asks for what it needs. */
  const tellConversations = () => emit(ImEventType.CONVERSATION_UPDATED, [])

  const reactions: [event: string | undefined, react: (data: unknown) => void][] = [
    [EVENT.SDK_READY, () => session.setReady(true)],
    [EVENT.SDK_NOT_READY, () => session.setReady(false)],
    [
      EVENT.KICKED_OUT,
      (data) => {
        session.forgetLogin()
        // Nobody has taken the account over: the computer has slept for days, and the windows log in anew.
        if (session.isSignatureOver) return session.setReady(false)
        emit(ImEventType.KICKED_OUT, data)
        emit(ImEventType.CONNECTION, {
          status: 'kicked',
          reason: kickTypeOf(data)?.trim() || 'kicked',
        })
      },
    ],
    [
      EVENT.MESSAGE_RECEIVED,
      (data) => {
        const messages = listOf(data)
        for (const message of messages) rawMessageCache.add(message)
        emit(ImEventType.MESSAGE_RECEIVED, messages.map(normalizeImMessage))
      },
    ],
    [
      EVENT.MESSAGE_REVOKED,
      (data) => {
        const revoked = listOf(data).map(normalizeImMessage)
        for (const message of revoked) rawMessageCache.delete(imMessageIdOf(message))
        emit(ImEventType.MESSAGE_REVOKED, revoked)
      },
    ],
    [EVENT.CONVERSATION_LIST_UPDATED, tellConversations],
    [EVENT.TOTAL_UNREAD_MESSAGE_COUNT_UPDATED, tellConversations],
    [
      EVENT.GROUP_LIST_UPDATED,
      (data) => {
        const ids = listOf(data).map((group) => group?.groupID)
        emit(ImEventType.GROUP_LIST_UPDATED, {
          groupIDs: ids.filter((id) => typeof id === 'string'),
        })
      },
    ],
  ]

  const ends = reactions.map(([event, react]) => {
    // Releases of the SDK differ in the events they know.
    if (!event) return () => undefined
    const listener = ({ data }: { data?: unknown }) => react(data)
    sdk.on(event, listener)
    return () => sdk.off(event, listener)
  })
  return () => {
    for (const end of ends) end()
  }
}
