import { getAppBridge } from '../bridge/appBridge'

/** Asks for the user's eyes, unless this page has them. */
export function flashMainWindow(): void {
  if (document.hasFocus()) return
  getAppBridge()
    ?.window.flashMain(true)
    .catch(() => undefined)
}
