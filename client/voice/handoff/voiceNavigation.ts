import type { RouteLocationNormalizedGeneric } from 'vue-router'
import { readPositiveInteger } from '@/client/core/api/readers'

export type VoiceNavigationTargetKind =
  'order-room' | 'none' | 'same-club' | 'switch-club' | 'leave-context'

/** Where a navigation leads, seen from a voice room of this club. */
export function classifyVoiceNavigation(
  route: Pick<RouteLocationNormalizedGeneric, 'name' | 'params'>,
  clubId?: number | null,
): VoiceNavigationTargetKind {
  if (route.name === 'order-room-home') return 'order-room'
  if (!clubId) return 'none'
  const targetClubId = readPositiveInteger(route.params.clubId)
  if (!targetClubId) return 'leave-context'
  return targetClubId === clubId ? 'same-club' : 'switch-club'
}
