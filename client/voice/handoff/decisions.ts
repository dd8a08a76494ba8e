import type { RouteLocationNormalized } from 'vue-router'
import { pending } from '@/client/core/pending'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { FloatOptions } from './floatVoiceRoom'
import { requestVoiceLeaveChoice, type VoiceLeaveChoice } from './useVoiceLeaveConfirm'
import type { VoiceNavigationTargetKind } from './voiceNavigation'

/** What becomes of the room that the user walks away from; "auto-": without being asked. */
export type VoiceLeaveDecision = VoiceLeaveChoice | 'auto-leave' | 'auto-float'

/** Whether the user gets where they want to go. */
export type VoiceNavigationOutcome = 'proceed' | 'cancel'

/** How a room's own screen takes part. */
export interface LeaveDecisionHooks
  extends Pick<FloatOptions, 'openFloating' | 'clearPageRoomInfo'> {
  floatSilent?: boolean
  /** The room is left or floated: the screen has nothing more to do for it when it goes. */
  markNavigationHandled?: () => void
  /** The guard of all navigations needn't ask again. */
  markGuardHandled?: () => void
  /** Also ends what the screen has bound to the room. */
  leavePageRoom?: () => Promise<void>
}

export async function decideSwitchClub(
  kind: VoiceNavigationTargetKind,
): Promise<VoiceLeaveDecision> {
  if (kind === 'leave-context') return 'auto-float'
  const { exitRoomBehavior } = usePreferences().preferences.interaction
  if (exitRoomBehavior !== 'alwaysAsk') return 'auto-leave'
  return requestVoiceLeaveChoice({
    allowFloat: false,
    description: '切换俱乐部将离开当前语音频道。需先退出当前房间，才能进入新俱乐部频道。',
  })
}

/** Leaves or floats the room, as decided. */
export const applyLeaveDecision = pending(
  async (
    decision: VoiceLeaveDecision,
    _hooks?: LeaveDecisionHooks,
  ): Promise<VoiceNavigationOutcome> => (decision === 'cancel' ? 'cancel' : 'proceed'),
)

/** Asks, unless the user never wants to be asked, and leaves the room that they are in. */
export const decideEnterOrderRoom = pending(
  async (
    _route: Pick<RouteLocationNormalized, 'name' | 'params'>,
    _hooks?: LeaveDecisionHooks,
  ): Promise<VoiceNavigationOutcome> => 'proceed',
)
