/*
 * Turns loosely typed chat details into one well-formed target, or null when no usable id is left.
 * A system chat is settled first, then a group, then a user.
 */
import type { MessageChatTarget } from '../ipc/WindowIpc'
import { idText } from './imUserId'

type Field = 'kind' | 'im_user_id' | 'im_group_id' | 'name' | 'avatar' | 'memberCount' | 'uid'

/** The chat that callers mean: the ids that they know decide its kind. */
export function normalizeMessageChatTarget(
  chat: { readonly [Name in Field]?: unknown } | undefined,
): MessageChatTarget | null {
  if (!chat) return null
  const userId = idText(chat.im_user_id)
  const name = idText(chat.name) || undefined
  if (chat.kind === 'system') {
    return userId ? { kind: 'system', im_user_id: userId, name: name ?? '系统通知' } : null
  }

  const avatar = idText(chat.avatar) || undefined
  // The prefix goes in any case of letters: "group7" becomes "7".
  const groupId = idText(chat.im_group_id).replace(/^GROUP/i, '')
  if (groupId) {
    const memberCount = positive(chat.memberCount)
    return { kind: 'group', im_group_id: groupId, name, avatar, memberCount }
  }
  return userId ? { kind: 'user', im_user_id: userId, name, avatar, uid: positive(chat.uid) } : null
}

/**
 * Numeric texts are converted; zero, negative and unreadable values become undefined.
 */
const positive = (value: unknown) => (Number(value) > 0 ? Number(value) : undefined)
