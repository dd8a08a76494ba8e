import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showToast, type ToastKind } from '@/client/core/http/toast'

/** Why the user is out of a room that they didn't leave; also while they look at another program. */
export function tellWhyLeft(notice: string, kind: ToastKind = 'warning'): void {
  showToast(notice, kind)
  if (document.hasFocus()) return
  getAppBridge()
    ?.window.showNotification('语音房', notice)
    .catch(() => undefined)
}
