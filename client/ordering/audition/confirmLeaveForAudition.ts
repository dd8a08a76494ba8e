import { confirmLeave } from '@/client/voice/handoff/confirmLeave'
import { leaveCurrentVoiceRoom } from '@/client/voice/handoff/leaveRoom'
import { isClubVoiceSession, isOrderRoomSession } from '@/client/voice/session/state'

/** The way into an audition room leads out of any other; false: the user stays there. */
export async function confirmLeaveForAudition(): Promise<boolean> {
  const isInOrderRoom = isOrderRoomSession()
  if (!isInOrderRoom && !isClubVoiceSession()) return true
  const agreed = await confirmLeave({
    ...(isInOrderRoom
      ? {
          title: '离开当前订单房？',
          description: '进入试音房将完全退出当前订单房（不保留浮窗托管）。',
        }
      : { title: '离开当前语音房间？', description: '进入试音房将退出当前俱乐部语音频道。' }),
    confirmLabel: '退出并进入',
  })
  if (!agreed) return false
  await leaveCurrentVoiceRoom()
  return true
}
