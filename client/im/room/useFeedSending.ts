import { isNotGroupMemberError } from '@/client/core/im/errors'
import type { OutgoingMessage } from '../chat/outgoing'
import { buildSenderCustomData } from '../chat/senderData'
import type { ChatMessage, MessageQuote } from '../model/chatTypes'
import { mergeOwnEcho, withoutUnsent } from './feedItems'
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
    if (!current || !imReady.value || current.sending) return false
    const outgoing = compose().map((message, index) => {
      const ownQuote = index === 0 ? quote : undefined
      return { message, quote: ownQuote, own: toOwnMessage(message, ownQuote) }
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

    current.sending = true
    feed.value = [
      ...feed.value,
      ...withBubbles(
        outgoing.map(({ own }) => ({
          type: 'message',
          id: own.id,
          message: own,
          optimistic: true,
        })),
      ),
    ]
    scrollToNewest()
    try {
      for (const { message, quote, own } of outgoing) {
        const customData = buildSenderCustomData(selfMember(), message.atUserIds, quote)
        const sent = await deliver(() => message.send(address, own.id, customData))
        if (isHere()) {
          feed.value = mergeOwnEcho(feed.value, own.id, toChatMessage(sent.message) ?? own)
          showArrived(true)
        }
      }
      return true
    } catch (error) {
      if (isHere()) keepOnly(withoutUnsent(feed.value))
      throw error
    } finally {
      current.sending = false
      showArrived()
    }
  }
}
