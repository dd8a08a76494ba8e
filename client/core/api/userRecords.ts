import { isRecord } from '@/shared/utils/isRecord'
import { readNumber, readObject, readPositiveInteger, readText, trimmedText } from './readers'

/** A title that a user holds on a rank board. */
export interface RankTitle {
  title_key: string
  name: string
  icon: string
  board: string
  rank_no: number
}

export interface VipInfo {
  id: number
  name: string
  name_en: string
  icon: string
  big_icon: string
  /** The page of the level's benefits. */
  vip_url?: string
  exp?: number
  next_exp?: number
  exp_to_next?: number
  next_vip?: NextVipInfo
}

export interface NextVipInfo {
  id?: number
  name?: string
  name_en?: string
  icon?: string
  big_icon?: string
  vip_url?: string
  next_exp?: number
  exp_to_next?: number
}

/** The server's record, with every field it has; those named here are read by the client. */
export interface UserInfo {
  uid: number
  custom_id?: string
  nickname?: string
  avatar?: string
  cover?: string
  mobile?: string
  country_code?: string
  gender?: number
  birthday?: string
  signature?: string
  school?: string
  emotion_status?: number
  hobbies?: string
  hometown_code?: string
  /** 1: the real name is verified. */
  auth_status?: number
  pwd_status?: number
  is_dev?: boolean
  club?: { id?: number; name?: string; custom_id?: string } | null
  talent?: Record<string, unknown> | null
  /** 0 automatic, 1 invisible. */
  online_mode?: number
  online_mode_name?: string
  online_status?: number
  online_status_name?: string
  rank_mode?: number
  follow_count?: number
  fans_count?: number
  level?: number
  audio_url?: string
  audio_audit_status?: number
  rank_title?: RankTitle
  avatar_frame_static?: string
  avatar_frame_animated?: string
  avatar_frame_id?: string
  chat_bubble_id?: string
  vip?: VipInfo
}

export interface UserSearchItem {
  uid: number
  nickname: string
  avatar: string
  custom_id?: string
  level?: number
  level_name?: string
  level_icon?: string
  club?: { id: number; name: string; custom_id?: string }
}

export function normalizeRankTitle(value: unknown): RankTitle | undefined {
  if (!isRecord(value)) return
  const name = trimmedText(value.name)
  const icon = trimmedText(value.icon)
  if (!name && !icon) return
  return {
    title_key: trimmedText(value.title_key),
    name,
    icon,
    board: trimmedText(value.board),
    rank_no: readNumber(value.rank_no) ?? 0,
  }
}

export function normalizeVipInfo(value: unknown): VipInfo | undefined {
  if (!isRecord(value)) return
  const id = readNumber(value.id)
  const icon = trimmedText(value.icon)
  const big_icon = readText(value.big_icon) ?? trimmedText(value.bigIcon)
  if (id === undefined || (!icon && !big_icon)) return
  return {
    id,
    name: trimmedText(value.name),
    name_en: readText(value.name_en) ?? trimmedText(value.nameEn),
    icon,
    big_icon,
    vip_url: readText(value.vip_url) ?? readText(value.vipUrl),
    exp: readNumber(value.exp),
    next_exp: readNumber(value.next_exp) ?? readNumber(value.nextExp),
    exp_to_next: readNumber(value.exp_to_next) ?? readNumber(value.expToNext),
    next_vip: readNextVip(readObject(value.next_vip) ?? readObject(value.nextVip)),
  }
}

function readNextVip(next: Record<string, unknown> | undefined): NextVipInfo | undefined {
  if (!next) return
  return {
    id: readNumber(next.id),
    name: readText(next.name),
    name_en: readText(next.name_en),
    icon: readText(next.icon),
    big_icon: readText(next.big_icon),
    vip_url: readText(next.vip_url),
    next_exp: readNumber(next.next_exp),
    exp_to_next: readNumber(next.exp_to_next),
  }
}

/** Another user's record: what they wear may lie in the record itself or in its `appearance`. */
export function normalizeUserInfo(value: unknown): UserInfo | undefined {
  if (!isRecord(value)) return
  const appearance = readObject(value.appearance) ?? {}
  const level =
    readObject(value.level_info) ?? readObject(value.levelinfo) ?? readObject(value.levelInfo)
  const worn = (snake: string, camel: string) =>
    [value[snake], value[camel], appearance[snake], appearance[`${snake}_url`], appearance[camel]]
      .map(readText)
      .find(Boolean)
  return {
    ...(value as unknown as UserInfo),
    rank_title: normalizeRankTitle(value.rank_title ?? value.rankTitle),
    audio_url: readText(value.audio_url ?? value.audioUrl),
    avatar_frame_static: worn('avatar_frame_static', 'avatarFrameStatic'),
    avatar_frame_animated: worn('avatar_frame_animated', 'avatarFrameAnimated'),
    avatar_frame_id: worn('avatar_frame_id', 'avatarFrameId'),
    chat_bubble_id: worn('chat_bubble_id', 'chatBubbleId'),
    vip: normalizeVipInfo(value.vip ?? level?.vip),
  }
}

export function normalizeUserSearchItem(value: unknown): UserSearchItem | undefined {
  const uid = isRecord(value) && readPositiveInteger(value.uid)
  if (!uid) return
  return {
    uid,
    nickname: trimmedText(value.nickname),
    avatar: trimmedText(value.avatar),
    custom_id: readText(value.custom_id),
    level: readPositiveInteger(value.level),
    level_name: readText(value.level_name),
    level_icon: readText(value.level_icon),
    club: readClub(readObject(value.club)),
  }
}

function readClub(club: Record<string, unknown> | undefined): UserSearchItem['club'] {
  const id = readPositiveInteger(club?.id)
  if (!club || !id) return
  return { id, name: trimmedText(club.name), custom_id: readText(club.custom_id) }
}

export const userHasClub = (user: Pick<UserInfo, 'club'> | null | undefined): boolean =>
  Boolean(user?.club?.id)

export const parseHobbyIds = (text: string | null | undefined): number[] =>
  (text ?? '')
    .split(',')
    .map((piece) => Number.parseInt(piece.trim(), 10))
    .filter((id) => id > 0)

export const joinHobbyIds = (ids: readonly number[]): string | undefined =>
  ids.length ? ids.join(',') : undefined

export const toIdCsv = (ids: string | readonly (number | string)[]): string =>
  typeof ids === 'string'
    ? ids.trim()
    : ids
        .map(Number)
        .filter((id) => Number.isFinite(id) && id > 0)
        .join(',')

/** The audit that photos, voice lines and similar uploads go through. */
export const AuditStatus = { PENDING: 0, REVIEWING: 1, PASSED: 2, REJECTED: 3 } as const

export interface AuditBadge {
  label: string
  variant: 'warning' | 'info' | 'error'
}

const badges: Record<number, AuditBadge | undefined> = {
  [AuditStatus.PENDING]: { label: '待审核', variant: 'warning' },
  [AuditStatus.REVIEWING]: { label: '审核中', variant: 'info' },
  [AuditStatus.REJECTED]: { label: '审核失败', variant: 'error' },
}

/** Media without a status was uploaded before there was an audit. */
export const isAuditPassed = (status: unknown): boolean =>
  status == null || String(status).trim() === '' || Number(status) === AuditStatus.PASSED

export const filterAuditPassed = <Item extends { audit_status?: unknown }>(items: Item[]): Item[] =>
  items.filter(({ audit_status }) => isAuditPassed(audit_status))

export const auditStatusBadge = (status: unknown): AuditBadge | undefined =>
  status === undefined ? undefined : badges[Number(status)]

export const auditErrorText = (status: unknown, error?: string | null): string =>
  error?.trim() || (Number(status) === AuditStatus.REJECTED ? '内容未通过审核' : '')
