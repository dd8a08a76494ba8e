import type { BrowserWindow } from 'electron'
import { type LooseChatTarget, type MessageChatTarget, windowIpc } from '../../shared/ipc/WindowIpc'
import { idText } from '../../shared/utils/imUserId'
import { push } from '../ipc/broadcast'

const handOffDelays = [280, 800]

let pendingChat: MessageChatTarget | null = null

/** Remembers the chat that the message window is to open next; none clears the one before. */
export function setPendingChat(chat: LooseChatTarget | undefined): void {
  pendingChat = normalizeMessageChatTarget(chat)
}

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

export function normalizeMessageChatTarget(
  chat: LooseChatTarget | undefined,
): MessageChatTarget | null {
  if (!chat) return null
  const userId = idText(chat.im_user_id)
  const name = idText(chat.name) || undefined
  if (chat.kind === 'system') {
    return userId ? { kind: 'system', im_user_id: userId, name: name ?? '系统通知' } : null
  }

  const avatar = idText(chat.avatar) || undefined
  const groupId = idText(chat.im_group_id).replace(/^GROUP/i, '')
  if (groupId) {
    const memberCount = positive(chat.memberCount)
    return { kind: 'group', im_group_id: groupId, name, avatar, memberCount }
  }
  return userId ? { kind: 'user', im_user_id: userId, name, avatar, uid: positive(chat.uid) } : null
}

const positive = (value: unknown) => (Number(value) > 0 ? Number(value) : undefined)
