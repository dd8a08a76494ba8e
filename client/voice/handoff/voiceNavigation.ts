import type { RouteLocationNormalizedGeneric } from 'vue-router'
import { readPositiveInteger } from '@/client/core/api/readers'
import { isOrderRoomSession, type VoiceRoomSession } from '../session/state'

export type VoiceNavigationTargetKind =
  'order-room' | 'none' | 'same-club' | 'switch-club' | 'leave-context'

type Route = Pick<RouteLocationNormalizedGeneric, 'name' | 'params'>

export const isOrderRoomRoute = ({ name }: Pick<Route, 'name'>): boolean =>
  name === 'order-room-home'

export const isSameClubRoute = ({ params }: Pick<Route, 'params'>, clubId: number): boolean =>
  clubId > 0 && readPositiveInteger(params.clubId) === clubId

/** Whether the screen belongs to the order room that the session holds. */
export const isSameOrderRoomTarget = (route: Route, session: VoiceRoomSession | null): boolean =>
  isOrderRoomRoute(route) &&
  isOrderRoomSession(session) &&
  readPositiveInteger(route.params.orderRoomId) === session?.target.roomId

/** Where a navigation leads, seen from a voice room of this club. */
export function classifyVoiceNavigation(
  route: Route,
  clubId?: number | null,
): VoiceNavigationTargetKind {
  if (isOrderRoomRoute(route)) return 'order-room'
  if (!clubId) return 'none'
  if (isSameClubRoute(route, clubId)) return 'same-club'
  return readPositiveInteger(route.params.clubId) ? 'switch-club' : 'leave-context'
}
