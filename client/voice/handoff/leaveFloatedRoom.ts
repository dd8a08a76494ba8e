import { isolated } from '@/shared/utils/isolated'
import { leaveCurrentVoiceRoom } from './leaveRoom'
import { isScreenShareActive } from './screenShareExit'

export const leavingEndsShareText =
  '当前还有正在进行的屏幕分享，退出房间会同时关闭屏幕分享并结束其他人的观看。'

export const switchingEndsShare = {
  title: '切换房间将关闭屏幕分享',
  description: '当前房间还有正在进行的屏幕分享，切换房间会同时关闭屏幕分享并结束其他人的观看。',
  confirmLabel: '切换并关闭',
}

export const movingEndsShare = (channelName: string) => ({
  ...switchingEndsShare,
  description: `管理员正在将您移动到「${isolated(channelName)}」频道。${switchingEndsShare.description}`,
})

/**
 * The way out of a room that goes on without its screen; a running screen share ends with it.
 * Answers whether the room was left.
 */
export async function leaveFloatedRoom(
  confirm: (isSharing: boolean) => Promise<boolean>,
): Promise<boolean> {
  if (!(await confirm(await isScreenShareActive()))) return false
  await leaveCurrentVoiceRoom()
  return true
}
