import { getAppBridge } from '@/client/core/bridge/appBridge'
import { tellWhyLeft } from '../session/tellWhyLeft'
import { type LeaveOptions, leaveVoiceRoom } from '../session/voiceRoomSession'

/** A window that stays open holds nobody up. */
export async function closeFloatingWindow(): Promise<void> {
  await getAppBridge()
    ?.window.closeFloating()
    .catch(() => undefined)
}

/** Out of the room for good, whether its screen or the floating window holds it. Never fails. */
export async function leaveCurrentVoiceRoom(how?: LeaveOptions): Promise<void> {
  await Promise.all([leaveVoiceRoom(how), closeFloatingWindow()])
}

/** The same after the user was put out of a floated room, with a message that says why. */
export async function handleFloatingForcedLeave(message: string): Promise<void> {
  tellWhyLeft(message)
  await leaveCurrentVoiceRoom()
}
