import { usePreferences } from '@/client/core/preferences/preferences'
import { getActiveVoiceSession } from '../session/state'
import { type FloatOptions, floatVoiceRoom } from './floatVoiceRoom'
import { leavingEndsShareText } from './leaveFloatedRoom'
import { isScreenShareActive } from './screenShareExit'
import { requestVoiceLeaveChoice, type VoiceLeaveChoice } from './useVoiceLeaveConfirm'
import type { VoiceNavigationTargetKind } from './voiceNavigation'

/** What becomes of the room that the user walks away from; "auto-": without being asked. */
export type VoiceLeaveDecision = VoiceLeaveChoice | 'auto-leave' | 'auto-float'

/** Whether the user gets where they want to go. */
export type VoiceNavigationOutcome = 'proceed' | 'cancel'

/** How whoever asks carries the decision out. */
export interface LeaveDecisionHooks extends Pick<FloatOptions, 'clearPageRoomInfo'> {
  floatSilent?: boolean
  /** Out of the room for good. */
  leavePageRoom: () => Promise<void>
}

export const exitRoomBehavior = () => usePreferences().preferences.interaction.exitRoomBehavior

export async function decideSwitchClub(
  kind: VoiceNavigationTargetKind,
): Promise<VoiceLeaveDecision> {
  if (kind === 'leave-context') return 'auto-float'
  const isSharing = await isScreenShareActive()
  // Nobody's screen share ends unasked.
  if (!isSharing && exitRoomBehavior() !== 'alwaysAsk') return 'auto-leave'
  const loss = isSharing ? leavingEndsShareText : '需先退出当前房间，才能进入新俱乐部频道。'
  return requestVoiceLeaveChoice({
    allowFloat: false,
    description: `切换俱乐部将离开当前语音频道。${loss}`,
  })
}

/** Leaves or floats the room, as decided. */
export async function applyLeaveDecision(
  decision: VoiceLeaveDecision,
  { clearPageRoomInfo, floatSilent: silent, leavePageRoom }: LeaveDecisionHooks,
): Promise<VoiceNavigationOutcome> {
  if (decision === 'cancel') return 'cancel'
  const floats = decision === 'float' || decision === 'auto-float'
  // A text channel has nothing to go on with.
  if (floats && getActiveVoiceSession()) {
    return (await floatVoiceRoom({ clearPageRoomInfo, silent })) ? 'proceed' : 'cancel'
  }
  await leavePageRoom()
  return 'proceed'
}
