import { isNotGroupMemberError } from '@/client/core/im/errors'
import { mergeOwnEcho, withoutUnsent } from '../chat/feedItems'
import { sendInTurn } from '../chat/leavingMessages'
import { hasFiles, type OutgoingMessage } from '../chat/outgoing'
import { buildSenderCustomData } from '../chat/senderData'
import type { ChatMessage, FeedItem, MessageQuote } from '../model/chatTypes'
import type { FeedState } from './useFeedState'

interface FeedSending {
  join: () => Promise<void>
  showArrived: (isAnswered?: boolean) => void
  scrollToNewest: () => void
}

/**
 * Shows the user's messages at once and sends them one after another; the quote goes with the first.
 * Answers whether they were sent: false when it isn't possible now.
 */
export function useFeedSending(
  state: FeedState,
  { join, showArrived, scrollToNewest }: FeedSending,
) {
  const { feed, room, imReady, selfMember, toChatMessage, withBubbles, keepOnly } = state

  function toOwnMessage(
    { preview, atUserIds }: OutgoingMessage,
    quote?: MessageQuote,
  ): ChatMessage {
    const [id, timestamp] = [`local-${crypto.randomUUID()}`, Date.now()]
    return { id, member: selfMember(), timestamp, atUserIds, quote, content: preview() }
  }

  return async (compose: () => OutgoingMessage[], quote?: MessageQuote): Promise<boolean> => {
    const current = room.value
    if (!current || !imReady.value) return false
    const messages = compose()
    const outgoing = messages.map((message, index) => {
      const ownQuote = index === 0 ? quote : undefined
      const customData = buildSenderCustomData(selfMember(), message.atUserIds, ownQuote)
      return { message, customData, own: toOwnMessage(message, ownQuote) }
    })
    if (!outgoing.length) return false

    const isHere = () => room.value === current
    const address = { type: 'GROUP', id: current.imGroupId, quiet: true } as const
    let hasRejoined = false
    async function deliver<Answer>(send: () => Promise<Answer>): Promise<Answer> {
      try {
        return await send()
      } catch (error) {
        if (hasRejoined || !isHere() || !isNotGroupMemberError(error)) throw error
      }
      hasRejoined = true
      await join()
      return send()
    }
    async function sendAll(): Promise<void> {
      for (const { message, customData, own } of outgoing) {
        const sent = await deliver(() => message.send(address, own.id, customData))
        if (isHere()) {
          feed.value = mergeOwnEcho(feed.value, own.id, toChatMessage(sent.message) ?? own)
          showArrived(true)
        }
      }
    }

    current.unanswered += 1
    const shown = outgoing.map(
      ({ own }): FeedItem => ({ type: 'message', id: own.id, message: own, optimistic: true }),
    )
    feed.value = [...feed.value, ...withBubbles(shown)]
    scrollToNewest()
    try {
      await sendInTurn(current.imGroupId, hasFiles(messages), sendAll)
      return true
    } catch (error) {
      const ids = shown.map(({ id }) => id)
      if (isHere()) keepOnly(withoutUnsent(feed.value, ids))
      throw error
    } finally {
      current.unanswered -= 1
      showArrived()
    }
  }
}
