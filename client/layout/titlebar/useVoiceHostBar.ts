import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { skipNextLeaveGuard } from '@/client/core/router/leaveGuardSkip'
import { useIsSharing } from '@/client/screen-share/useIsSharing'
import {
  floatingDisplayOf,
  floatingReturnTargetOf,
  useFloatingWindowStore,
} from '@/client/voice/handoff/floatingWindow'
import { leaveFloatedRoom, leavingEndsShareText } from '@/client/voice/handoff/leaveFloatedRoom'
import { requestVoiceLeaveChoice } from '@/client/voice/handoff/useVoiceLeaveConfirm'
import { getActiveVoiceSession, isOrderRoomSession } from '@/client/voice/session/state'
import type { FloatingReturnTarget } from '@/shared/ipc/floatingPayload'

/**
 * The voice room that runs out of sight, as the title bar shows it, and the ways back and out. They
 * also work without the floating window, which a second launch of the client closes.
 */
export function useVoiceHostBar() {
  const router = useRouter()
  const floatingWindow = useFloatingWindowStore()

  const display = computed(() => {
    const told = floatingWindow.hostDisplay
    return told?.title.trim() ? told : floatingDisplayOf()
  })
  const roomName = computed(() => display.value.title.trim())

  async function returnToRoom(): Promise<void> {
    const target = floatingWindow.returnTarget ?? floatingReturnTargetOf()
    if (!target) return
    const bridge = getAppBridge()?.window
    await Promise.allSettled([bridge?.closeFloating(), bridge?.showMain()])

    const screen = screenOf(target)
    const here = router.currentRoute.value
    if (!screen || (here.name === screen.name && here.params[screen.param] === screen.id)) return
    skipNextLeaveGuard()
    const { name, param, id, query } = screen
    await router.push({ name, params: { [param]: id }, query })
  }

  async function leaveRoom(): Promise<void> {
    if (!getActiveVoiceSession()) return
    await leaveFloatedRoom(async (isSharing) => {
      const question = { description: describeLeaving(isSharing), allowFloat: false }
      return (await requestVoiceLeaveChoice(question)) === 'leave'
    })
  }

  return {
    title: computed(() => roomName.value || '语音房托管中'),
    initial: computed(() => Array.from(roomName.value)[0] ?? '房'),
    coverImageUrl: computed(() => display.value.coverImageUrl.trim()),
    isSharing: useIsSharing(),
    returnToRoom,
    leaveRoom,
  }
}

function screenOf({ kind, clubId, orderRoomId, orderNo }: FloatingReturnTarget) {
  if (kind === 'club-channel') {
    return clubId ? { name: kind, param: 'clubId', id: String(clubId), query: {} } : undefined
  }
  const query = orderNo ? { order_no: orderNo } : {}
  return orderRoomId
    ? { name: kind, param: 'orderRoomId', id: String(orderRoomId), query }
    : undefined
}

function describeLeaving(isSharing: boolean): string {
  if (isSharing) return leavingEndsShareText
  return isOrderRoomSession() ? '退出后将离开当前订单语聊房。' : '退出后将离开当前语音频道。'
}
