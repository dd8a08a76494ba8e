import { getAppBridge } from '../core/bridge/appBridge'
import { showAppConfirm } from '../core/dialogs/appConfirm'
import { getAuthToken, setUnauthorizedHandler, showToast } from '../core/http/request'
import { bindImSessionHandlers } from '../core/im/events'
import { useImStore } from '../core/im/store'
import { createLogger, logError } from '../core/log/logger'
import { useAccountMemory } from '../core/preferences/accountMemory'
import { usePreferences } from '../core/preferences/preferences'
import { appRouter } from '../core/router/appRouter'
import { followMainNavigate } from '../core/router/navigate'
import type { LogoutReason } from '../core/session/endSession'
import { recoverRealtimeSession } from '../core/session/realtimeSession'
import { runBootstrap } from '../core/session/runBootstrap'
import { onSessionEnd } from '../core/session/sessionResets'
import { useUserStore } from '../core/stores/user'
import { onTrtcEvent } from '../core/trtc/client'
import { handleTrtcConnectionEvent, useAppearanceStore, voiceRoomLeaveGuard } from '../pending'
import { bootstrapSteps } from './bootstrapSteps'
import { bindBridgeResponder } from './bridgeResponder'
import { registerBeforeQuitCleanup } from './quitCleanup'

const logger = createLogger('应用')

/** The main window's own work, before its page is mounted; nothing here is waited for. */
export function startMainWindow(): void {
  connectSubsystems()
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
  runBootstrap(bootstrapSteps()).then(recoverRealtimeSession, offerReload)
}

/** Without the profile the client knows neither the user's name nor where to keep their settings. */
async function offerReload(): Promise<void> {
  // A lost session leads to the sign-in window instead.
  if (!getAuthToken()) return
  const confirmed = await showAppConfirm({
    title: '账号资料加载失败',
    description: '部分功能暂时无法使用，请检查网络后重新加载。',
    confirmLabel: '重新加载',
  })
  if (confirmed) location.reload()
}

/** Gives the core what it needs of the subsystems above it. */
function connectSubsystems(): void {
  appRouter.beforeEach(voiceRoomLeaveGuard)
  onTrtcEvent(handleTrtcConnectionEvent)
  onSessionEnd(() => useAppearanceStore().reset())
}

function bindLogoutTriggers(): void {
  setUnauthorizedHandler(() => logout('api-unauthorized'))
  useImStore().bindBridgeEvents()
  bindImSessionHandlers({
    onKickedOut: ({ type }) => logout(type ? `im-kicked-out:${type}` : 'im-kicked-out'),
  })
  getAppBridge()?.bridge.onSessionExpired(() => {
    createLogger('Bridge').info('收到 H5 token 失效通知，执行重新登录')
    logout('bridge:session-expired')
  })
}

function logout(reason: LogoutReason): void {
  useUserStore()
    .logout({ reason })
    .catch((failure) => logError(logger, failure, { action: 'logout', reason }))
}
