import { getAppBridge } from '@/client/core/bridge/appBridge'
import { useRealAuthGate } from '@/client/core/dialogs/useRealAuthGate'
import { setAuthToken, setRealAuthGateHandler } from '@/client/core/http/request'
import { applyStoredTheme, useTheme } from '@/client/core/theme/useTheme'
import { focusReturnedAt } from '@/client/core/ui/useOverlayListeners'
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

let enteredAt = Number.NEGATIVE_INFINITY
let isOvertaken = false

/**
 * Enter that is held down, or pressed on and on, would go on to press whatever gets the focus next: once a
 * payment's dialog has closed, it would open that anew and pay again.
 */
function pressOnce(event: KeyboardEvent): void {
  if (event.key !== 'Enter') return
  const now = performance.now()
  isOvertaken = now - enteredAt < 600 && (isOvertaken || focusReturnedAt > enteredAt)
  enteredAt = now
  const isPress = event.target instanceof Element && event.target.matches('button, input')
  if (isPress && (event.repeat || isOvertaken)) event.preventDefault()
}
