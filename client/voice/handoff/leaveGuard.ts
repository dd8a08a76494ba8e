import type { RouteLocationNormalized } from 'vue-router'
import { consumeLeaveGuardSkip } from '@/client/core/router/leaveGuardSkip'
import { getActiveVoiceSession, isClubVoiceSession, isOrderRoomSession } from '../session/state'
import { applyLeaveDecision, decideSwitchClub, type VoiceNavigationOutcome } from './decisions'
import { isFloatingHostOpen } from './floatingWindow'
import {
  decideAuditionToChannel,
  decideEnterOrderRoom,
  decideOrderRoomToChannel,
} from './roomChange'
import { classifyVoiceNavigation, isOrderRoomRoute } from './voiceNavigation'

/**
 * Runs before every navigation, and may ask the user, leave the voice room or float it. False keeps
 * the user where they are.
 */
export const voiceRoomLeaveGuard = async (
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): Promise<boolean> => consumeLeaveGuardSkip() || (await decide(to, from)) === 'proceed'

async function decide(
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): Promise<VoiceNavigationOutcome> {
  if (!getActiveVoiceSession()) return 'proceed'
  if (isOrderRoomRoute(to)) return decideEnterOrderRoom(to)
  if (!isClubVoiceSession()) {
    if (to.name !== 'club-channel') return 'proceed'
    return isOrderRoomSession() ? decideOrderRoomToChannel() : decideAuditionToChannel()
  }
  return shouldGuardClubVoiceNavigation(to, from)
    ? applyLeaveDecision(await decideSwitchClub(placeOf(to)), { floatSilent: true })
    : 'proceed'
}

const placeOf = (to: RouteLocationNormalized) =>
  classifyVoiceNavigation(to, getActiveVoiceSession()?.target.clubId)

/** The channel's own screen has decided by itself before it lets the user go. */
function shouldGuardClubVoiceNavigation(
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): boolean {
  if (from.name === 'club-channel') return false
  const place = placeOf(to)
  return place === 'switch-club' || (place === 'leave-context' && !isFloatingHostOpen())
}
