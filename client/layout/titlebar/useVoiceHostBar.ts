import { computed } from 'vue'
import { useRouter } from 'vue-router'
import type { FloatingReturnTarget } from '@/shared/ipc/floatingPayload'
import { getAppBridge } from '../../core/bridge/appBridge'
import { skipNextLeaveGuard } from '../../core/router/leaveGuardSkip'
import { isScreenShareActive, leaveCurrentVoiceRoom, stopScreenShareForLeave } from '../../pending'
import {
  floatingDisplayOf,
  floatingReturnTargetOf,
  useFloatingWindowStore,
} from '../../voice/floatingWindow'
import { getActiveVoiceSession, isOrderRoomSession } from '../../voice/session'
import { requestVoiceLeaveChoice } from '../../voice/useVoiceLeaveConfirm'

/** The floated voice room as the title bar shows it, and the ways back and out. */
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
    if (!floatingWindow.isFloatingWindowOpen || !target) return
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
    if (!floatingWindow.isFloatingWindowOpen || !getActiveVoiceSession()) return
    const description = describeLeaving(await isScreenShareActive())
    if ((await requestVoiceLeaveChoice({ description, allowFloat: false })) !== 'leave') return
    await stopScreenShareForLeave()
    await leaveCurrentVoiceRoom()
  }

  return {
    title: computed(() => roomName.value || '语音房托管中'),
    initial: computed(() => Array.from(roomName.value)[0] ?? '房'),
    coverImageUrl: computed(() => display.value.coverImageUrl.trim()),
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
  if (isSharing) return '当前还有正在进行的屏幕分享，退出房间会同时关闭屏幕分享并结束其他人的观看。'
  return isOrderRoomSession() ? '退出后将离开当前订单语聊房。' : '退出后将离开当前语音频道。'
}
