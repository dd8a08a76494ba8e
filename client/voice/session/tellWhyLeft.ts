import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showToast, type ToastKind } from '@/client/core/http/request'

/** Why the user is out of a room that they didn't leave; also while they look at another program. */
export async function tellWhyLeft(notice: string, kind: ToastKind = 'warning'): Promise<void> {
  showToast(notice, kind)
  const main = getAppBridge()?.window
  const ignore = () => undefined
  const state = await main?.getState().catch(ignore)
  if (state?.active === false) await main?.showNotification('语音房', notice).catch(ignore)
}
