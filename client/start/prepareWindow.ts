import { getAppBridge } from '@/client/core/bridge/appBridge'
import { useRealAuthGate } from '@/client/core/dialogs/useRealAuthGate'
import { setAuthToken, setRealAuthGateHandler } from '@/client/core/http/request'
import { applyStoredTheme, useTheme } from '@/client/core/theme/useTheme'
import { pressOnce } from '@/client/core/ui/pressOnce'
import { keepEventsYoung } from './eventTimes'

/**
 * What every window does before anything is shown, whatever its role. Settles when the theme that
 * the user chose is on.
 */
export function prepareWindow(): Promise<void> | undefined {
  const bridge = getAppBridge()

  keepEventsYoung()
  for (const type of ['error', 'load']) document.addEventListener(type, markBrokenPicture, true)
  document.addEventListener('keydown', pressOnce, true)
  useTheme()
  const themeApplied = bridge?.machine
    .get()
    .then(({ theme }) => applyStoredTheme(theme))
    .catch(() => undefined)

  setAuthToken(bridge?.auth.getSessionSync().token)
  bridge?.auth.onSessionChanged(({ token }) => setAuthToken(token))
  setRealAuthGateHandler(useRealAuthGate().openGate)
  return themeApplied
}

function markBrokenPicture({ type, target }: Event): void {
  if (target instanceof HTMLImageElement) target.toggleAttribute('data-broken', type === 'error')
}
