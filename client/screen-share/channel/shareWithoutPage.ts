import { readText } from '@/client/core/api/readers'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getImUserId } from '@/client/core/im/client'
import { isSameImUser } from '@/client/core/im/ids'
import { ScreenShareEventType as Event } from '@/client/core/trtc/screenShareSignals'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isSystemSignalSender, maySpeakFor } from '@/client/im/signals/senderRules'
import {
  getPendingScreenShare,
  stopScreenShareForLeave,
  tellSharePaused,
} from '@/client/voice/handoff/screenShareExit'
import { refreshSeats } from '@/client/voice/session/micState'
import { tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import { idText } from '@/shared/utils/imUserId'
import { getScreenPackageInfo, heartbeatScreenShare } from '../api/screenShareApi'
import { isFreePackage, remainSecondsOf, warnSharer } from './expiry'

let stopFollowing: (() => void) | undefined
const ignore = () => undefined

/** The shared window may close while the user is on another page: the viewers have to hear of it. */
export function followShareWithoutPage(): void {
  stopFollowing = getAppBridge()?.trtc.onScreenShareState(({ local, phase }) => {
    if (local) return
    stopFollowing?.()
    // The floating window says that the screen is shared.
    refreshSeats()
    // Whoever ends more than the capture has taken the share out of the register.
    const share = getPendingScreenShare()
    const reason = phase === 'error' ? 'capture_failed' : 'paused'
    if (share) void tellSharePaused(share.roomId, reason)
  })
}

/** A page hears for itself how the share ends. */
export const handShareToPage = (): void => stopFollowing?.()

/** What is said of the room's shares while no page shows them. */
export async function followShareSignal(signal: VoiceRoomUpdateSignal): Promise<void> {
  const { event, data, sender } = signal
  const sharer = data.target_im_user_id ?? data.im_user_id
  if (isSameImUser(sharer, getImUserId())) {
    if (isSystemSignalSender(sender)) await followOwnShare(signal)
  } else if ((event === Event.STOP || event === Event.CLOSE) && maySpeakFor(sender, sharer)) {
    await closePopupOf(sharer)
  }
}

async function followOwnShare({ event, data }: VoiceRoomUpdateSignal): Promise<void> {
  const share = getPendingScreenShare()
  const named = idText(data.session_id) || idText(data.screen_room_id)
  // Signals that were missed come late, and may be about an earlier share.
  if (!share || (named && named !== share.roomId)) return
  const isForced = event === Event.FORCE_OFFLINE || readText(data.reason) === 'force_stopped'
  if (isForced || event === Event.CLOSE) {
    void stopScreenShareForLeave()
    tellWhyLeft(isForced ? '管理员已结束您的屏幕共享' : '屏幕共享已结束')
  } else if (event === Event.EXPIRE_WARN) {
    const info = await getScreenPackageInfo({ silent: true }).catch(ignore)
    if (info && !isFreePackage(info)) heartbeatScreenShare(share.roomId).catch(ignore)
    else warnSharer(remainSecondsOf(data), data.reason)
  }
}

/** While the user shares too, the engine doesn't tell, and the last picture would stay. */
async function closePopupOf(sharer: unknown): Promise<void> {
  const shell = getAppBridge()?.window
  const popup = await shell?.getScreenSharePopupState().catch(ignore)
  if (isSameImUser(popup?.payload?.userId, sharer))
    await shell?.closeScreenSharePopup().catch(ignore)
}
