import { shallowReactive } from 'vue'
import type { MessageQuote } from '../model/chatTypes'

/** What has left a composer. */
export interface Departed {
  written: Node[]
  answered?: MessageQuote
  files: File[]
}

/** What chats have refused, in the order in which it was written. */
const refused = shallowReactive(new Map<string, Departed[]>())

/** For the chat's composer: that in which it was written may be gone with its page. */
export function giveBack(chatId: string, departed: Departed): void {
  refused.set(chatId, [...refusedIn(chatId), departed])
}

export const refusedIn = (chatId: string): Departed[] => refused.get(chatId) ?? []

export function takeBack(chatId: string): Departed[] {
  const departed = refusedIn(chatId)
  refused.delete(chatId)
  return departed
}
