import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getPendingScreenShare } from '@/client/voice/handoff/screenShareExit'
import { pauseScreenShare } from '../api/screenShareApi'

let stopFollowing: (() => void) | undefined

/** The shared window may close while the user is on another page: the viewers have to hear of it. */
export function followShareWithoutPage(): void {
  stopFollowing = getAppBridge()?.trtc.onScreenShareState(({ local, phase }) => {
    if (local) return
    stopFollowing?.()
    // Whoever ends more than the capture has taken the share out of the register.
    const share = getPendingScreenShare()
    const reason = phase === 'error' ? 'capture_failed' : 'paused'
    if (share) pauseScreenShare(share.roomId, reason, { silent: true }).catch(() => undefined)
  })
}

/** A page hears for itself how the share ends. */
export const handShareToPage = (): void => stopFollowing?.()
