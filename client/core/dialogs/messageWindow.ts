import type { MessageChatTarget } from '@/shared/ipc/WindowIpc'
import { getAppBridge } from '../bridge/appBridge'
import { getRequestErrorMessage, showToast } from '../http/request'
import { ensureImLogin, getImCredential } from '../im/client'
import { mapImError } from '../im/errors'
import { useUserStore } from '../stores/user'

/** A chat as screens know it: which ids they have decides its kind. */
export interface ChatTarget {
  kind?: MessageChatTarget['kind']
  im_user_id?: string
  im_group_id?: string
  name?: string
  avatar?: string
  memberCount?: number
  uid?: number
}

const trimmed = (text: string | undefined) => text?.trim() || undefined

export function toMessageChatTarget(target: ChatTarget | undefined): MessageChatTarget | undefined {
  if (!target) return
  const im_user_id = trimmed(target.im_user_id)
  const name = trimmed(target.name)
  if (target.kind === 'system') {
    return im_user_id ? { kind: 'system', im_user_id, name: name ?? '系统通知' } : undefined
  }
  const avatar = trimmed(target.avatar)
  const im_group_id = trimmed(target.im_group_id?.trim().replace(/^GROUP/i, ''))
  if (im_group_id) {
    return { kind: 'group', im_group_id, name, avatar, memberCount: target.memberCount }
  }
  return im_user_id ? { kind: 'user', im_user_id, name, avatar, uid: target.uid } : undefined
}

/** Without a target the window opens on no chat in particular. */
export function openMessageWindowFor(target?: ChatTarget): void {
  void openMessageWindow(toMessageChatTarget(target))
}

async function openMessageWindow(chat: MessageChatTarget | undefined): Promise<void> {
  try {
    await ensureImLogin()
    await getAppBridge()?.window.openMessageWindow(chat)
  } catch (failure) {
    showToast(getRequestErrorMessage(mapImError(failure), '打开消息窗失败'), 'error')
  }
}

/** The message window takes the chat that was asked for while it was opening. */
export const consumePendingMessageChat = async () =>
  (await getAppBridge()?.window.consumePendingMessageChat()) ?? null

export const useMessageWindowLauncher = () => ({
  openOrderChat(target: ChatTarget): void {
    const chat = toMessageChatTarget(target)
    if (!chat) return
    if (isOwnAccount(target)) showToast('不能给自己发私信', 'info')
    else void openMessageWindow(chat)
  },
})

function isOwnAccount({ uid, im_user_id }: ChatTarget): boolean {
  const ownUid = Number(useUserStore().profile?.uid)
  if (ownUid && Number(uid) === ownUid) return true
  const { user_id, im_user_id: ownId } = getImCredential() ?? {}
  const peer = im_user_id?.trim()
  return Boolean(peer) && (peer === user_id || peer === ownId)
}
