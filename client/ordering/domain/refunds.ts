import { numberOf, type RawRecord } from '@/client/core/api/readers'
import { numericUidOf } from '@/client/core/im/ids'
import { orderTalents, orderTalentUid } from './orderRecords'

/** What the talent gets of the order; 0 for whoever doesn't serve it. */
export function talentShareAmount(order: RawRecord | null | undefined, uid: unknown): number {
  const own = numericUidOf(uid)
  const talent = orderTalents(order).find((one) => own && orderTalentUid(one) === own)
  return Math.max(0, Math.floor(numberOf(talent?.share_amount)))
}

/** The largest refund that a talent can offer. */
export function refundCap(share: number, paidTotal: number, companionCount: number): number {
  if (share > 0) return Math.floor(share)
  if (paidTotal <= 0) return 0
  return Math.max(1, Math.floor(paidTotal / Math.max(1, Math.floor(companionCount))))
}

export const refundByRatio = (cap: number, ratio: number): number =>
  cap > 0 && ratio > 0 ? Math.max(1, Math.min(cap, Math.floor(cap * ratio))) : 0
