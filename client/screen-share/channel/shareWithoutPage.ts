import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getImUserId } from '@/client/core/im/client'
import { isSameImUser } from '@/client/core/im/ids'
import { ScreenShareEventType as Event } from '@/client/core/trtc/screenShareSignals'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { maySpeakFor } from '@/client/im/signals/senderRules'
import {
  dropScreenShare,
  endScreenShare,
  getPendingScreenShare,
  isCapturingScreen,
} from '@/client/voice/handoff/screenShareExit'
import { idText } from '@/shared/utils/imUserId'
import { getScreenPackageInfo } from '../api/screenShareApi'
import { isPauseReason, tellSharePaused } from '../tellShareEnd'
import { isFreePackage, renewOrWarn, tellWhyOver } from './expiry'

let stopFollowing: (() => void) | undefined
const ignore = () => undefined

/** The shared window may close while the user is on another page: the viewers have to hear of it. */
export function followShareWithoutPage(isSharing: boolean): void {
  let wasSharing = isSharing
  stopFollowing = getAppBridge()?.trtc.onScreenShareState(({ local, phase }) => {
    // Whoever ends more than the capture has taken the share out of the register.
    const share = wasSharing && !local ? getPendingScreenShare() : undefined
    if (share) void tellSharePaused(share.roomId, phase === 'error' ? 'capture_failed' : 'paused')
    wasSharing = local
  })
}

/** A page hears for itself how the share ends. */
export const handShareToPage = (): void => stopFollowing?.()

/** What is said of the room's shares while no page shows them. */
export async function followShareSignal(signal: VoiceRoomUpdateSignal): Promise<void> {
  const { event, data, sender } = signal
  const sharer = data.target_im_user_id ?? data.im_user_id
  if (!maySpeakFor(sender, sharer)) return
  if (isSameImUser(sharer, getImUserId())) await followOwnShare(signal)
  else if (event === Event.STOP || event === Event.CLOSE) await closePopupOf(sharer)
}

async function followOwnShare({ event, data }: VoiceRoomUpdateSignal): Promise<void> {
  const share = getPendingScreenShare()
  const named = idText(data.session_id) || idText(data.screen_room_id)
  // Signals that were missed come late, and may be about an earlier share.
  if (!share || (named && named !== share.roomId)) return
  if (event === Event.FORCE_OFFLINE) {
    void endScreenShare()
    tellWhyOver({ byManager: true })
  } else if (event === Event.CLOSE) {
    const isRunning = await isCapturingScreen()
    dropScreenShare()
    if (isRunning) tellWhyOver()
  } else if (event === Event.STOP && !isPauseReason(data.reason)) {
    await getAppBridge()?.trtc.stopScreenShare(true).catch(ignore)
  } else if (event === Event.EXPIRE_WARN) {
    const info = await getScreenPackageInfo({ silent: true }).catch(ignore)
    renewOrWarn(data, share.roomId, isFreePackage(info))
  }
}

/** While the user shares too, the engine doesn't tell, and the last picture would stay. */
async function closePopupOf(sharer: unknown): Promise<void> {
  const shell = getAppBridge()?.window
  const popup = await shell?.getScreenSharePopupState().catch(ignore)
  if (isSameImUser(popup?.payload?.userId, sharer)) {
    await shell?.closeScreenSharePopup().catch(ignore)
  }
}
