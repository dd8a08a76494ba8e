import {
  type RawRecord,
  readNumber,
  readObject,
  readPositiveInteger,
  rowsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { numericUidOf } from '@/client/core/im/ids'
import { normalizeCompanionType } from './companionTypes'

/** Orders, their details and talents are read as the server sends them, from checked lists or not. */
type Sent = RawRecord | null | undefined

/** An order's detail comes as one record or as a list. */
export const firstOrderDetail = (detail: unknown): RawRecord | undefined =>
  readObject(Array.isArray(detail) ? detail[0] : detail)

export const detailStatusOf = (detail: Sent): number | null => readNumber(detail?.status) ?? null

export const detailTalents = (detail: Sent): RawRecord[] =>
  rowsOf(detail?.talents, (talent) => talent)

export function orderTalents(order: Sent): RawRecord[] {
  const listed = [firstOrderDetail(order?.detail), order].map(detailTalents)
  const talents = listed.find(({ length }) => length > 0)
  if (talents) return talents
  const talent_uid = numericUidOf(order?.accept_uid)
  if (!talent_uid) return []
  return [{ talent_uid, nickname: order?.chat_nickname, im_user_id: order?.im_user_id }]
}

export const orderTalentUid = (talent: RawRecord): number | null =>
  numericUidOf(talent.talent_uid) ?? numericUidOf(talent.uid) ?? numericUidOf(talent.im_user_id)

/** Whom "chat" on an order's card addresses. */
export function pickOrderChatTalent(order: Sent): RawRecord | undefined {
  const talents = detailTalents(firstOrderDetail(order?.detail))
  const known = (id: unknown, name: 'talent_uid' | 'im_user_id') => {
    const uid = numericUidOf(id)
    return uid ? talents.find((talent) => numericUidOf(talent[name]) === uid) : undefined
  }
  return (
    known(order?.chat_uid, 'talent_uid') ??
    known(order?.chat_uid, 'im_user_id') ??
    known(order?.accept_uid, 'talent_uid') ??
    talents[0]
  )
}

export const joinTalentNames = (
  talents: readonly { name?: unknown; nickname?: unknown }[],
): string =>
  talents
    .map(({ name, nickname }) => trimmedText(name) || trimmedText(nickname))
    .filter(Boolean)
    .join('、') || '—'

export function countOrderCompanions(order: Sent): number {
  const detail = firstOrderDetail(order?.detail)
  return (
    readPositiveInteger(order?.companion_count ?? detail?.companion_count) ??
    normalizeCompanionType(order?.companion_type) ??
    normalizeCompanionType(detail?.companion_type) ??
    (orderTalents(order).length || 1)
  )
}
