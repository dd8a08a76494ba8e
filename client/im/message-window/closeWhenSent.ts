import { getAppBridge } from '@/client/core/bridge/appBridge'
import { haveAllArrived, isAnyLeaving } from '../chat/leavingMessages'

/**
 * Files that are still to be sent would be lost with the page: the window is put away until they have
 * arrived, and comes back with those that were refused.
 */
export async function closeWhenSent(): Promise<void> {
  const own = getAppBridge()?.window
  if (isAnyLeaving()) {
    await own?.minimize()
    if (!(await haveAllArrived())) return own?.show()
    // Somebody may have opened it again meanwhile, and sent more.
    if (isAnyLeaving() || !(await own?.getState())?.minimized) return
  }
  await own?.close()
}
