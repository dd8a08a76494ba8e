import { readNumber } from '@/client/core/api/readers'
import type { TalentGame } from '@/client/core/api/talent'
import { parseServerTime } from '@/client/core/time/serverTime'
import type { HallRequestPayload } from './hallEvents'

/** What the signed-in talent can take. */
export interface TalentHallEligibility {
  clubServiceIds: ReadonlySet<number>
  talentGames: readonly TalentGame[]
  userGender?: number
}

type Demands = Pick<
  HallRequestPayload,
  'expire_at' | 'level_weight' | 'game_id' | 'mode_id' | 'club_service_id' | 'talent_gender'
>

/** Why the talent can't take a request; null when nothing speaks against it. */
export function isGrabEligible(request: Demands, talent: TalentHallEligibility): string | null {
  if (isRequestExpired(request.expire_at)) return '需求单已过期'
  if (request.level_weight > 0) {
    if (!reachesLevel(request, talent.talentGames)) return '等级不足，无法接单'
  } else if (!request.club_service_id || !talent.clubServiceIds.has(request.club_service_id)) {
    return '未上架对应服务技能'
  }
  const { talent_gender } = request
  return talent_gender === 0 || talent_gender === talent.userGender ? null : '性别不符合要求'
}

function reachesLevel(
  { game_id, mode_id, level_weight }: Demands,
  games: readonly TalentGame[],
): boolean {
  if (!game_id || !mode_id) return false
  return games
    .filter((game) => game.game_id === game_id)
    .flatMap(({ list }) => list)
    .some((mode) => mode.mode_id === mode_id && (mode.level_weight ?? 0) >= level_weight)
}

/** A time that is missing or can't be read has not passed. */
export const isRequestExpired = (expireAt: unknown): boolean =>
  (parseServerTime(expireAt) ?? Number.POSITIVE_INFINITY) <= Date.now()

/** The status of a request that is still open, or of an order that waits to be accepted. */
export const isPendingStatus = (status: unknown): boolean => readNumber(status) === 0
