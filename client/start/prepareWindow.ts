import { getAppBridge } from '@/client/core/bridge/appBridge'
import { useRealAuthGate } from '@/client/core/dialogs/useRealAuthGate'
import { setAuthToken, setRealAuthGateHandler } from '@/client/core/http/request'
import { applyStoredTheme, useTheme } from '@/client/core/theme/useTheme'
import type { AuthSession } from '@/shared/ipc/AuthIpc'

/** What every window does before anything is shown, whatever its role. */
export function prepareWindow(session?: AuthSession): void {
  const bridge = getAppBridge()

  useTheme()
  bridge?.machine
    .get()
    .then(({ theme }) => applyStoredTheme(theme))
    .catch(() => undefined)

  setAuthToken(session?.token)
  bridge?.auth.onSessionChanged(({ token }) => setAuthToken(token))
  setRealAuthGateHandler(useRealAuthGate().openGate)
}
