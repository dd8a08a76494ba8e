import type { NavigationHookAfter, RouteLocationNormalized } from 'vue-router'
import { consumeLeaveGuardSkip } from '@/client/core/router/leaveGuardSkip'
import { getActiveVoiceSession, isClubVoiceSession, isOrderRoomSession } from '../session/state'
import { applyLeaveDecision, decideSwitchClub, type VoiceNavigationOutcome } from './decisions'
import { isFloatingHostOpen } from './floatingWindow'
import { leaveCurrentVoiceRoom } from './leaveRoom'
import {
  decideAuditionToChannel,
  decideEnterOrderRoom,
  decideOrderRoomToChannel,
} from './roomChange'
import { classifyVoiceNavigation, isOrderRoomRoute } from './voiceNavigation'

/** Where the user goes without his room; until he is there, he may turn back. */
let goal: RouteLocationNormalized | undefined

/**
 * Runs before every navigation, and may ask the user about the voice room, or float it. False keeps
 * the user where they are.
 */
export const voiceRoomLeaveGuard = async (
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): Promise<boolean> => consumeLeaveGuardSkip() || (await decide(to, from)) === 'proceed'

/** Runs after every navigation. */
export const leaveRoomOnArrival: NavigationHookAfter = (to, _from, failure) => {
  if (to === goal && !failure) void leaveCurrentVoiceRoom()
}

async function decide(
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): Promise<VoiceNavigationOutcome> {
  const hooks = {
    floatSilent: true,
    async leavePageRoom() {
      goal = to
    },
  }
  if (!getActiveVoiceSession()) return 'proceed'
  if (isOrderRoomRoute(to)) return decideEnterOrderRoom(to, hooks)
  if (!isClubVoiceSession()) {
    if (to.name !== 'club-channel') return 'proceed'
    return isOrderRoomSession() ? decideOrderRoomToChannel(hooks) : decideAuditionToChannel(hooks)
  }
  return shouldGuardClubVoiceNavigation(to, from)
    ? applyLeaveDecision(await decideSwitchClub(placeOf(to)), hooks)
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
