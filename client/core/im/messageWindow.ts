import type { MessageChatTarget } from '@/shared/ipc/WindowIpc'
import { normalizeMessageChatTarget } from '@/shared/utils/messageChatTarget'
import { getAppBridge } from '../bridge/appBridge'
import { getRequestErrorMessage } from '../http/request'
import { showToast } from '../http/toast'
import { useUserStore } from '../stores/user'
import { ensureImLogin, getImCredential } from './client'
import { mapImError } from './errors'

/** A chat as screens know it. */
export interface ChatTarget {
  kind?: MessageChatTarget['kind']
  im_user_id?: string
  im_group_id?: string
  name?: string
  avatar?: string
  memberCount?: number
  uid?: number
}

/** Without a target the window opens on no chat in particular. */
export function openMessageWindowFor(target?: ChatTarget): void {
  void openMessageWindow(normalizeMessageChatTarget(target))
}

async function openMessageWindow(chat: MessageChatTarget | null): Promise<void> {
  try {
    await ensureImLogin()
    await getAppBridge()?.window.openMessageWindow(chat ?? undefined)
  } catch (failure) {
    showToast(getRequestErrorMessage(mapImError(failure), '打开消息窗失败'), 'error')
  }
}

/** The message window takes the chat that was asked for while it was opening. */
export const consumePendingMessageChat = async () =>
  (await getAppBridge()?.window.consumePendingMessageChat()) ?? null

export const useMessageWindowLauncher = () => ({
  openOrderChat(target: ChatTarget): void {
    const chat = normalizeMessageChatTarget(target)
    if (chat && !refuseOwnChat(target)) void openMessageWindow(chat)
  },
})

/** Nobody writes to themselves; answers whether the user has just been told so. */
export function refuseOwnChat(target: ChatTarget): boolean {
  const isOwn = isOwnAccount(target)
  if (isOwn) showToast('不能给自己发私信', 'info')
  return isOwn
}

function isOwnAccount({ uid, im_user_id }: ChatTarget): boolean {
  const ownUid = Number(useUserStore().profile?.uid)
  if (ownUid && Number(uid) === ownUid) return true
  const { user_id, im_user_id: ownId } = getImCredential() ?? {}
  const peer = im_user_id?.trim()
  return Boolean(peer) && (peer === user_id || peer === ownId)
}
