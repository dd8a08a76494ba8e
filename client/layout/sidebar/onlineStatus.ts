import { computed } from 'vue'
import type { UserInfo } from '@/client/core/api/userRecords'
import { useImStore } from '@/client/core/im/store'
import { useUserStore } from '@/client/core/stores/user'

export interface OnlineStatus {
  label: string
  /** Colours the dot beside the label. */
  dotClass: string
}

const online: OnlineStatus = {
  label: '在线',
  dotClass: 'bg-online shadow-[0_0_8px_var(--online)]',
}
const invisible: OnlineStatus = { label: '隐身', dotClass: 'bg-away' }
const disconnected: OnlineStatus = { label: '未连接', dotClass: 'bg-faint' }
const offline: OnlineStatus = { label: '离线', dotClass: 'bg-faint' }
const inGame: OnlineStatus = { label: '游戏中', dotClass: 'bg-away' }

export const onlineModes = [
  { mode: 0, ...online },
  { mode: 1, ...invisible },
] as const

type StatusFields = Pick<UserInfo, 'online_mode' | 'online_status'>

/** How the user is seen; invisibility hides everything else. */
export function onlineStatusOf(user: StatusFields | null | undefined): OnlineStatus {
  if (user?.online_mode === 1) return invisible
  if (user?.online_status === 0) return offline
  if (user?.online_status === 2) return inGame
  return online
}

/** As the user sees it: without a connection nobody sees them at all. */
export function useOnlineStatus() {
  const im = useImStore()
  const user = useUserStore()
  return computed(() => (im.isOnline ? onlineStatusOf(user.profile) : disconnected))
}
