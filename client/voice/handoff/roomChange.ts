import type { RouteLocationNormalizedGeneric } from 'vue-router'
import { type AppConfirmRequest, useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import {
  getActiveVoiceSession,
  isAuditionRoomSession,
  isClubVoiceSession,
  isOrderRoomSession,
} from '../session/state'
import { confirmLeave } from './confirmLeave'
import { exitRoomBehavior, type LeaveDecisionHooks, type VoiceNavigationOutcome } from './decisions'
import { isScreenShareActive } from './screenShareExit'
import { onNavigated } from './turnBack'
import { isSameOrderRoomTarget } from './voiceNavigation'

interface RoomChange extends Pick<AppConfirmRequest, 'title' | 'description' | 'confirmLabel'> {
  /** Any other room is none of its business. */
  from: () => boolean
  /** Even those who never want to be asked. */
  asksAlways?: boolean
}

/** Leaves the room that the user is in for another one, when they agree. */
const changeOfRoom =
  ({ from, asksAlways, ...question }: RoomChange) =>
  async ({ leavePageRoom }: LeaveDecisionHooks): Promise<VoiceNavigationOutcome> => {
    if (!from()) return 'proceed'
    if (asksAlways || exitRoomBehavior() !== 'neverAsk') {
      const isAgreed = await confirmLeave({ confirmLabel: '离开并进入', ...question }).finally(
        onNavigated(() => useAppConfirmDialogHost().close(false)),
      )
      if (!isAgreed) return 'cancel'
    }
    await leavePageRoom()
    return 'proceed'
  }

const clubVoiceToOrderRoom = changeOfRoom({
  from: isClubVoiceSession,
  title: '离开当前语音频道？',
  description: '进入订单语聊房将离开当前俱乐部语音频道。',
})

const sharedClubVoiceToOrderRoom = changeOfRoom({
  from: isClubVoiceSession,
  asksAlways: true,
  title: '进入订单房将关闭屏幕分享',
  description:
    '进入订单语聊房将离开当前俱乐部语音频道，同时关闭正在进行的屏幕分享并结束其他人的观看。',
  confirmLabel: '进入并关闭',
})

export const decideClubVoiceToOrderRoom = async (hooks: LeaveDecisionHooks) =>
  (await isScreenShareActive()) ? sharedClubVoiceToOrderRoom(hooks) : clubVoiceToOrderRoom(hooks)

export const decideOrderRoomToOrderRoom = changeOfRoom({
  from: isOrderRoomSession,
  title: '离开当前订单语聊房？',
  description: '进入其他订单语聊房将离开当前订单房。',
})

export const decideOrderRoomToChannel = changeOfRoom({
  from: isOrderRoomSession,
  title: '离开当前订单语聊房？',
  description: '进入俱乐部频道将离开当前订单语聊房。',
})

export const decideAuditionToOrderRoom = changeOfRoom({
  from: isAuditionRoomSession,
  asksAlways: true,
  title: '离开当前试音房？',
  description: '进入订单语聊房将离开当前试音房。',
})

export const decideAuditionToChannel = changeOfRoom({
  from: isAuditionRoomSession,
  asksAlways: true,
  title: '离开当前试音房？',
  description: '进入俱乐部频道将离开当前试音房。',
})

export async function decideEnterOrderRoom(
  route: Pick<RouteLocationNormalizedGeneric, 'name' | 'params'>,
  hooks: LeaveDecisionHooks,
): Promise<VoiceNavigationOutcome> {
  if (isSameOrderRoomTarget(route, getActiveVoiceSession())) return 'proceed'
  if (isOrderRoomSession()) return decideOrderRoomToOrderRoom(hooks)
  if (isAuditionRoomSession()) return decideAuditionToOrderRoom(hooks)
  return decideClubVoiceToOrderRoom(hooks)
}
