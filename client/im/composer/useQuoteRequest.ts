/*
 * Publishes the quote of a chosen message as a request that the composer can follow.
 */
import { shallowRef } from 'vue'
import { buildMessageQuote } from '../chat/quotes'
import type { ChatMessage, QuoteRequest } from '../model/chatTypes'

/** What the user answers in the composer. */
export function useQuoteRequest() {
  const quoteRequest = shallowRef<QuoteRequest>()
  let quotes = 0

  function quoteMessage(message: ChatMessage): void {
    const quote = buildMessageQuote(message)
    // The rising id tells repeated requests for one message apart; without a quote the last
    // request stays.
    if (quote) quoteRequest.value = { id: ++quotes, quote }
  }

  return { quoteRequest, quoteMessage }
}
