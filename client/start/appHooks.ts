import { onMounted, onScopeDispose } from 'vue'
import { getAppBridge } from '../core/bridge/appBridge'
import { showAppConfirm } from '../core/dialogs/appConfirm'
import { appRouter } from '../core/router/appRouter'
import { isScreenShareActive, leaveCurrentVoiceRoom, stopScreenShareForLeave } from '../pending'
import { useFloatingWindowStore } from '../voice/floatingWindow'
import { getCurrentVoiceRoomSession } from '../voice/session'

/** The main window's side of the floating window and of the screen-share popup. */
const hostBridge = () => {
  const bridge = getAppBridge()
  return bridge?.bootstrap.windowRole === 'main' ? bridge : undefined
}

const untilUnmounted = (end: (() => void) | undefined) => {
  if (end) onScopeDispose(end)
}

/** The club channel's screen follows both windows itself. */
const isOnClubChannel = () => appRouter.currentRoute.value.name === 'club-channel'

export function useFloatingNavigateToChannel(): void {
  untilUnmounted(
    hostBridge()?.floating.onNavigateToChannel(({ clubId }) => {
      void appRouter.push({ name: 'club-channel', params: { clubId: String(clubId) } })
    }),
  )
}

export function useFloatingHostStateSync(): void {
  const floating = hostBridge()?.floating
  if (!floating) return
  const { applyHostState } = useFloatingWindowStore()
  untilUnmounted(floating.onHostStateChanged(applyHostState))
  onMounted(async () => applyHostState(await floating.getHostState()))
}

export function useFloatingLeaveRoomRequest(): void {
  untilUnmounted(hostBridge()?.floating.onLeaveRoomRequest(() => void leaveFloatedRoom()))
}

async function leaveFloatedRoom(): Promise<void> {
  const session = getCurrentVoiceRoomSession()
  if (isOnClubChannel() || session?.kind !== 'voice') return
  if ((await isScreenShareActive()) && !(await confirmEndOfShare())) return
  await stopScreenShareForLeave()
  const clubId = session.target.clubId ?? 0
  await leaveCurrentVoiceRoom()
  if (clubId) await appRouter.push({ name: 'club-home', params: { clubId: String(clubId) } })
}

const confirmEndOfShare = () =>
  showAppConfirm({
    title: '退出房间将关闭屏幕分享',
    description: '当前还有正在进行的屏幕分享，退出房间会同时关闭屏幕分享并结束其他人的观看。',
    confirmLabel: '退出并关闭',
    destructive: true,
  })

export function useScreenSharePopupClosedHook(): void {
  const bridge = hostBridge()
  untilUnmounted(
    bridge?.window.onScreenSharePopupClosed(() => {
      if (!isOnClubChannel()) bridge.trtc.setScreenShareViewTarget(null).catch(() => undefined)
    }),
  )
}
