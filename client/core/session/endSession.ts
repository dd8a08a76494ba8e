import { getAppBridge } from '../bridge/appBridge'
import { clearAuthToken } from '../http/request'
import { endImLogins } from '../im/session'
import { useImStore } from '../im/store'
import { createLogger, logError } from '../log/logger'
import { useAccountMemory } from '../preferences/accountMemory'
import { usePreferences } from '../preferences/preferences'
import { stopRealtimeSession } from './realtimeSession'
import { resetSessionState, sayFarewell } from './sessionResets'
import { leaveSignInNotice } from './signInNotice'

export type LogoutReason =
  | 'manual'
  | 'settings'
  | 'sidebar-profile-card'
  | 'mine'
  | 'api-unauthorized'
  | 'bridge:session-expired'
  | 'im-kicked-out'
  | `im-kicked-out:${string}`

const logger = createLogger('用户')

/**
 * Hands the client back to the sign-in window. The order matters: engine and messaging log out
 * while the token still holds, and the last step closes this window.
 */
export async function endSession(reason: LogoutReason, resetUser: () => void): Promise<void> {
  endImLogins()
  logger.info('退出登录', { reason })
  leaveSignInNotice(reason)
  await sayFarewell(reason)
  await stopRealtimeSession({ reason }).catch((failure) =>
    logError(logger, failure, { action: 'logout:stopRealtimeSession' }),
  )
  resetUser()
  resetSessionState(reason)
  useImStore().reset()
  useAccountMemory().reset()
  usePreferences().resetToDefault()
  clearAuthToken()

  const bridge = getAppBridge()
  await bridge?.userContext.clear()
  await bridge?.auth.logout()
  await bridge?.auth.returnToAuth()
}
