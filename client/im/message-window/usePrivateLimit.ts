import { getPrivateMessagePermission } from '@/client/core/im/chatApi'
import { parseImNumericUid } from '@/client/core/im/ids'

const unlimitedMs = 300_000

/**
 * Who hasn't answered yet can be sent only so many messages. The check fails when there can be no
 * more; the server has the last word all the same.
 */
export function usePrivateLimit(peerId: string) {
  const uid = parseImNumericUid(peerId)
  let unlimitedUntil = 0

  return async (): Promise<void> => {
    if (!uid || Date.now() < unlimitedUntil) return
    const permission = getPrivateMessagePermission(uid, { silent: true })
    const { can_send, remaining, limit, tip } = (await permission.catch(() => undefined)) ?? {}
    if (can_send === false) {
      const most = Math.max(1, Number(limit) || 0)
      throw new Error(tip || `对方回复前，你最多只能发送 ${most} 条消息`)
    }
    if (remaining === -1) unlimitedUntil = Date.now() + unlimitedMs
  }
}
