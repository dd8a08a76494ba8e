import { numberOf, type RawRecord, rowsOf } from '@/client/core/api/readers'
import type { HallAcceptedTalent } from '@/client/core/hall/state'
import { parseServerTime } from '@/client/core/time/serverTime'
import { normalizeAcceptedTalent } from '@/client/desk/hall/hallEvents'

/** A talent who took the request. */
export interface AcceptedTalent {
  talentUid: number
  /** 0: unknown, and so are the teammates. */
  talentId: number
  customId: string
  imUserId: string
  nickname: string
  avatar: string
  /** 0 unknown, 1 male, 2 female. */
  gender: number
  goodRate: string
  orderCount: number
  addPrice?: number
  price?: number
  priceType?: number
  /** Milliseconds since the epoch. */
  acceptedAt?: number
}

export const toTaker = (talent: HallAcceptedTalent): AcceptedTalent => ({
  talentUid: talent.talent_uid,
  talentId: talent.talent_id ?? 0,
  customId: talent.custom_id ?? '',
  imUserId: talent.im_user_id ?? '',
  nickname: talent.nickname,
  avatar: talent.avatar,
  gender: talent.gender,
  goodRate: talent.good_rate,
  orderCount: talent.order_count,
  price: talent.price,
  priceType: talent.price_type,
})

/** Those who took a request, as its detail names them. */
export const parseAcceptedTalents = (detail: RawRecord): AcceptedTalent[] =>
  rowsOf(detail.accepted_talents ?? detail.talents, (row) => {
    const talent = normalizeAcceptedTalent(row)
    const { accept_time, accepted_at, created_at } = row
    return (
      talent && {
        ...toTaker(talent),
        addPrice: numberOf(row.add_price) || undefined,
        acceptedAt: parseServerTime(accept_time ?? accepted_at ?? created_at),
      }
    )
  })

/**
 * Who is listed keeps the place and whatever the detail doesn't know; it removes nobody. New ones
 * follow in the order in which they took the request.
 */
export function mergeTakers(
  listed: readonly AcceptedTalent[],
  received: readonly AcceptedTalent[],
): AcceptedTalent[] {
  const fresh = new Map(received.map((taker) => [taker.talentUid, taker]))
  const kept = listed.map((taker) => mergeAcceptedTalent(taker, fresh.get(taker.talentUid)))
  for (const { talentUid } of listed) fresh.delete(talentUid)
  const timeOf = ({ acceptedAt = Number.MAX_VALUE }: AcceptedTalent) => acceptedAt
  return [...kept, ...[...fresh.values()].toSorted((one, other) => timeOf(one) - timeOf(other))]
}

function mergeAcceptedTalent(listed: AcceptedTalent, fresh?: AcceptedTalent): AcceptedTalent {
  // A talent whose name isn't sent is called by the uid.
  const unknown = [undefined, '', 0, '0', `达人 ${listed.talentUid}`]
  const known = Object.entries(fresh ?? {}).filter(([, value]) => !unknown.includes(value))
  const acceptedAt = listed.acceptedAt ?? fresh?.acceptedAt
  return { ...listed, ...Object.fromEntries(known), acceptedAt }
}
