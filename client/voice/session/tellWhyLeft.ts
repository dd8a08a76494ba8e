import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showToast, type ToastKind } from '@/client/core/http/toast'

/** Why the user is out of a room that they didn't leave; also while they look at another program. */
export function tellWhyLeft(notice: string, kind: ToastKind = 'warning'): void {
  showToast(notice, kind)
  notifyIfAway('语音房', notice)
}

/** A click on it brings the main window, which may be in the tray. */
export function notifyIfAway(title: string, notice: string): void {
  if (document.hasFocus()) return
  getAppBridge()
    ?.window.showNotification(title, notice)
    .catch(() => undefined)
}
