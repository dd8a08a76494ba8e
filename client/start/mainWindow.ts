import { whenever } from '@vueuse/core'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showAppConfirm, useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { untilSignedIn } from '@/client/core/http/authToken'
import { keepTrying } from '@/client/core/http/keepTrying'
import { getAuthToken } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { getImUserId } from '@/client/core/im/client'
import { useImStore } from '@/client/core/im/store'
import { createLogger } from '@/client/core/log/logger'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { usePreferences } from '@/client/core/preferences/preferences'
import { appRouter } from '@/client/core/router/appRouter'
import { followMainNavigate } from '@/client/core/router/navigate'
import { recoverRealtimeSession } from '@/client/core/session/realtimeSession'
import { runBootstrap } from '@/client/core/session/runBootstrap'
import { beforeSessionEnd, onSessionEnd } from '@/client/core/session/sessionResets'
import { isAskedFor } from '@/client/core/session/signInNotice'
import { useBootstrapStore } from '@/client/core/stores/bootstrap'
import { onTrtcEvent } from '@/client/core/trtc/client'
import { forgetDrafts } from '@/client/im/composer/drafts'
import { finishRecording } from '@/client/screen-share/channel/recording'
import { leaveRoomOnArrival, voiceRoomLeaveGuard } from '@/client/voice/handoff/leaveGuard'
import { wasAway, watchForSleep } from '@/client/voice/session/absence'
import { handleTrtcConnectionEvent, leaveIfPutOut } from '@/client/voice/session/connection'
import { leaveRoomOfLastPage } from '@/client/voice/session/lastPage'
import { untilRoomLeft } from '@/client/voice/session/leaveVoiceRoom'
import { refreshSeats } from '@/client/voice/session/micState'
import { leaveForEnd } from '@/client/voice/session/voiceRoomSession'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { bootstrapSteps } from './bootstrapSteps'
import { bindBridgeResponder } from './bridgeResponder'
import { logout, onLostSession } from './lostSession'
import { registerBeforeQuitCleanup } from './quitCleanup'

/** The main window's own work, before its page is mounted; nothing here is waited for. */
export function startMainWindow(): void {
  connectSubsystems()
  void leaveRoomOfLastPage()
  watchForSleep()
  usePreferences().ensureSubscription()
  useAccountMemory().ensureSubscription()
  registerBeforeQuitCleanup()
  followMainNavigate()
  bindBridgeResponder()
  bindLogoutTriggers()
  getAppBridge()?.screenshot.onFullscreenDone(({ success, error }) => {
    if (success) showToast('截图已保存并复制到剪贴板', 'success')
    else showToast(error || '截图失败', 'error')
  })
  load().catch(offerReload)
}

async function load(): Promise<void> {
  await untilSignedIn()
  await runBootstrap(bootstrapSteps())
  await recoverRealtimeSession()
}

/** Without the profile the client knows neither the user's name nor where to keep their settings. */
async function offerReload(failure: unknown): Promise<void> {
  // A lost session leads to the sign-in window instead.
  if (!getAuthToken()) return
  const answered = showAppConfirm({
    title: '账号资料加载失败',
    description: '部分功能暂时无法使用，请检查网络后重新加载。',
    confirmLabel: '重新加载',
  })
  const host = useAppConfirmDialogHost()
  const question = host.pendingConfirm
  // Nobody may be there to answer.
  void keepTrying(load, () => Boolean(getAuthToken()), failure, 5000)
  whenever(
    () => useBootstrapStore().status === 'ready',
    () => host.pendingConfirm === question && host.close(false),
    { once: true },
  )
  if (await answered) location.reload()
}

/** Gives the core what it needs of the subsystems above it. */
function connectSubsystems(): void {
  appRouter.beforeEach(voiceRoomLeaveGuard)
  appRouter.afterEach(leaveRoomOnArrival)
  onTrtcEvent(handleTrtcConnectionEvent)
  // While messaging was away, the room may have taken the user's seat or put them out.
  whenever(
    () => useImStore().isOnline,
    () => {
      refreshSeats()
      void leaveIfPutOut()
    },
  )
  beforeSessionEnd(async (reason) => {
    const isKicked = reason.startsWith('im-kicked-out')
    await leaveForEnd({ onlyHere: isKicked && wasAway() })
    await untilRoomLeft()
  })
  beforeSessionEnd(finishRecording)
  onSessionEnd(() => useAppearanceStore().reset())
  // The logout forgets who it was.
  let imUserId = ''
  beforeSessionEnd(async () => {
    imUserId = getImUserId()
  })
  onSessionEnd((reason) => {
    // Whoever is signed out without asking for it comes back to what he was writing.
    if (isAskedFor(reason)) forgetDrafts(imUserId)
  })
}

function bindLogoutTriggers(): void {
  onLostSession(logout)
  const bridge = getAppBridge()
  bridge?.auth.onSessionLost(() => logout('api-unauthorized'))
  bridge?.bridge.onSessionExpired(() => {
    createLogger('Bridge').info('收到 H5 token 失效通知，执行重新登录')
    logout('bridge:session-expired')
  })
}
