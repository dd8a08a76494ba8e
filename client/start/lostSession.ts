import { setUnauthorizedHandler } from '@/client/core/http/request'
import { bindImSessionHandlers } from '@/client/core/im/events'
import { useImStore } from '@/client/core/im/store'
import { createLogger, logError } from '@/client/core/log/logger'
import type { LogoutReason } from '@/client/core/session/endSession'
import { useUserStore } from '@/client/core/stores/user'

/** Hears when the server or messaging ends the session. */
export function onLostSession(end: (reason: LogoutReason) => void): void {
  setUnauthorizedHandler(() => end('api-unauthorized'))
  useImStore().bindBridgeEvents()
  bindImSessionHandlers({
    onKickedOut: ({ type }) => end(type ? `im-kicked-out:${type}` : 'im-kicked-out'),
  })
}

export function logout(reason: LogoutReason): void {
  useUserStore()
    .logout({ reason })
    .catch((failure) => logError(createLogger('应用'), failure, { action: 'logout', reason }))
}
