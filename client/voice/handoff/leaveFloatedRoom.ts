import { leaveCurrentVoiceRoom } from './leaveRoom'
import { isScreenShareActive, stopScreenShareForLeave } from './screenShareExit'

export const leavingEndsShareText =
  '当前还有正在进行的屏幕分享，退出房间会同时关闭屏幕分享并结束其他人的观看。'

/**
 * The way out of a room that goes on without its screen; a running screen share ends with it.
 * Answers whether the room was left.
 */
export async function leaveFloatedRoom(
  confirm: (isSharing: boolean) => Promise<boolean>,
): Promise<boolean> {
  if (!(await confirm(await isScreenShareActive()))) return false
  await stopScreenShareForLeave()
  await leaveCurrentVoiceRoom()
  return true
}
