import { onMounted, onScopeDispose } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { appRouter } from '@/client/core/router/appRouter'
import { useFloatingWindowStore } from '@/client/voice/handoff/floatingWindow'
import { leaveFloatedRoom, leavingEndsShareText } from '@/client/voice/handoff/leaveFloatedRoom'
import { getActiveVoiceSession } from '@/client/voice/session/state'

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
  untilUnmounted(hostBridge()?.floating.onLeaveRoomRequest(() => void leaveByFloatingWindow()))
}

async function leaveByFloatingWindow(): Promise<void> {
  const session = getActiveVoiceSession()
  if (isOnClubChannel() || !session) return
  const clubId = session.target.clubId ?? 0
  const left = await leaveFloatedRoom(
    async (isSharing) => !isSharing || (await confirmEndOfShare()),
  )
  if (left && clubId)
    await appRouter.push({ name: 'club-home', params: { clubId: String(clubId) } })
}

const confirmEndOfShare = () =>
  showAppConfirm({
    title: '退出房间将关闭屏幕分享',
    description: leavingEndsShareText,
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
