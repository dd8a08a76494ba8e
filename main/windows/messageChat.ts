import type { BrowserWindow } from 'electron'
import { type LooseChatTarget, type MessageChatTarget, windowIpc } from '@/shared/ipc/WindowIpc'
import { normalizeMessageChatTarget } from '@/shared/utils/messageChatTarget'
import { push } from '../ipc/broadcast'

const handOffDelays = [280, 800]

let pendingChat: MessageChatTarget | null = null
let askedAt = 0

/** Remembers the chat that the message window is to open next; none clears the one before. */
export function setPendingChat(chat: LooseChatTarget | undefined): MessageChatTarget | null {
  pendingChat = normalizeMessageChatTarget(chat)
  askedAt = performance.now()
  return pendingChat
}

/** Whoever closes the window later than that has seen it come forward, and wants no more of it. */
export const isChatOffered = () => performance.now() - askedAt <= Math.max(...handOffDelays)

/** The message window's page takes the chat once it has opened it. */
export function takePendingChat(): MessageChatTarget | null {
  const chat = pendingChat
  pendingChat = null
  return chat
}

/** Offers the pending chat to an open message window, again later until its page has taken it. */
export function handOverPendingChat(window: BrowserWindow): void {
  const chat = pendingChat
  if (!chat) return
  const offer = () => {
    if (pendingChat !== chat || window.isDestroyed() || window.webContents.isLoading()) return
    push(window, windowIpc.openChat, chat)
  }
  offer()
  for (const delay of handOffDelays) setTimeout(offer, delay)
}
