import { idText, toImUserId, uidFromImUserId } from '@/shared/utils/imUserId'
import type { ImConversationType } from './vocabulary'

// The desktop process and the pages share these functions; each side has its own names for them.
export {
  imUserIdAliases as imUserIdVariants,
  toImUserId as normalizeImUserId,
  uidFromImUserId as numericUidOf,
  uidFromImUserId as parseImNumericUid,
} from '@/shared/utils/imUserId'

/** The account from which the platform writes its notices. */
export const SYSTEM_NOTICE_IM_USER_ID = 't_9000002'
const systemNoticeUid = 9000002

/** The messaging service itself; in a mention list it means everybody. */
export const IM_SYSTEM_ID = '@TIM#SYSTEM'
const isImSystemId = (id: unknown) => idText(id).toUpperCase() === IM_SYSTEM_ID

export function isSameNumericUid(one: unknown, other: unknown): boolean {
  const uid = uidFromImUserId(one)
  return uid !== null && uid === uidFromImUserId(other)
}

export function isSameImUser(one: unknown, other: unknown): boolean {
  const id = toImUserId(one)
  return id !== '' && (id === toImUserId(other) || isSameNumericUid(one, other))
}

export function isSystemNoticeAccount(id: unknown): boolean {
  return uidFromImUserId(id) === systemNoticeUid || idText(id).toLowerCase() === 'system_notice'
}

export function canonicalSystemNoticeId(id: unknown): string {
  return isSystemNoticeAccount(id) ? SYSTEM_NOTICE_IM_USER_ID : idText(id)
}

/** Writes a user's id the way the reference is written: a peer's id like that of the own account. */
export function toImUserIdLike(id: unknown, reference: unknown): string {
  if (isSystemNoticeAccount(id)) return SYSTEM_NOTICE_IM_USER_ID
  const uid = uidFromImUserId(id)
  if (uid === null) return idText(id)
  const prefix = /^(?:staging_cn|staging|dev|test|prod)_(?:t_)?(?=\d+$)/i.exec(idText(reference))
  return `${prefix?.[0].toLowerCase() ?? 't_'}${uid}`
}

export interface ImIdRecord {
  uid?: unknown
  im_user_id?: unknown
  im_uid?: unknown
}

export function imUserIdOf(record: ImIdRecord): string {
  return toImUserId(record.im_user_id ?? record.im_uid) || toImUserId(record.uid)
}

/** A member as the server sends it or as screens hold it. */
export interface MemberIds extends ImIdRecord {
  id?: unknown
  imUserId?: unknown
  imUid?: unknown
  userId?: unknown
  user_id?: unknown
}

export function memberImUserId(member: MemberIds): string {
  if (isImSystemId(member.id)) return IM_SYSTEM_ID
  return imUserIdOf({
    uid: member.uid ?? member.id,
    im_user_id: member.imUserId ?? member.im_user_id,
    im_uid: member.imUid ?? member.im_uid,
  })
}

export function memberNumericUid(member: MemberIds): number | null {
  const { uid, imUserId, im_uid, imUid, userId, user_id, id } = member
  for (const one of [uid, imUserId, im_uid, imUid, userId, user_id, id]) {
    const found = uidFromImUserId(one)
    if (found !== null) return found
  }
  return null
}

/** The mention list of a message to send; nothing when it names nobody. */
export function normalizeAtUserList(ids: readonly unknown[] | undefined): string[] | undefined {
  const list = (ids ?? []).map((id) => (isImSystemId(id) ? IM_SYSTEM_ID : toImUserId(id)))
  const named = list.filter(Boolean)
  return named.length > 0 ? named : undefined
}

export function isAtMentioned(
  mentioned: readonly unknown[] | undefined,
  ownIds: readonly unknown[],
): boolean {
  return (mentioned ?? []).some(
    (id) => isImSystemId(id) || ownIds.some((own) => isSameImUser(id, own)),
  )
}

/** The messaging service's own id of a conversation. */
export function buildConversationId(id: unknown, type: ImConversationType): string {
  return `${type === 'C2C' ? 'C2C' : 'GROUP'}${idText(id)}`
}

export const stripGroupPrefix = (id: unknown): string => idText(id).replace(/^GROUP/i, '')
