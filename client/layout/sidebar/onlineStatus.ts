import type { UserInfo } from '@/client/core/api/userRecords'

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
const offline: OnlineStatus = { label: '离线', dotClass: 'bg-faint' }
const inGame: OnlineStatus = { label: '游戏中', dotClass: 'bg-danger-fill' }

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
