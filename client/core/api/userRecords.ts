import { isRecord } from '@/shared/utils/isRecord'
import {
  fieldsOf,
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  readFlag,
  readNumber,
  readObject,
  readPlainText,
  readText,
  textsOf,
} from './readers'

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
  audio_audit_error?: string
  rank_title?: RankTitle
  avatar_frame_static?: string
  avatar_frame_animated?: string
  avatar_frame_id?: string
  chat_bubble_id?: string
  vip?: VipInfo
}

const someNumbersOf = fieldsOf(readNumber)
const someTextsOf = fieldsOf(readText)

function toUser(record: RawRecord): UserInfo {
  const { club } = record
  return {
    ...record,
    ...numbersOf(record, 'uid'),
    ...someNumbersOf(record, 'gender', 'emotion_status', 'auth_status', 'pwd_status', 'level'),
    ...someNumbersOf(record, 'online_mode', 'online_status', 'rank_mode', 'audio_audit_status'),
    ...someNumbersOf(record, 'follow_count', 'fans_count'),
    ...someTextsOf(record, 'custom_id', 'nickname', 'avatar', 'cover', 'mobile', 'country_code'),
    ...someTextsOf(record, 'birthday', 'signature', 'school', 'hometown_code'),
    ...someTextsOf(record, 'online_mode_name', 'online_status_name', 'audio_audit_error'),
    is_dev: readFlag(record.is_dev),
    club: isRecord(club)
      ? { ...club, ...someNumbersOf(club, 'id'), ...someTextsOf(club, 'name', 'custom_id') }
      : null,
    talent: readObject(record.talent),
  }
}

/** The record of the signed-in user. */
export const toOwnInfo = (record: RawRecord): UserInfo => ({
  ...toUser(record),
  ...someTextsOf(record, 'hobbies', 'audio_url'),
  rank_title: normalizeRankTitle(record.rank_title),
})

/** A title that a user holds on a rank board. */
export type RankTitle = NonNullable<ReturnType<typeof normalizeRankTitle>>
export function normalizeRankTitle(value: unknown) {
  const record = readObject(value) ?? {}
  const title = {
    ...textsOf(record, 'title_key', 'name', 'icon', 'board'),
    ...numbersOf(record, 'rank_no'),
  }
  return title.name || title.icon ? title : undefined
}

/** `vip_url` is the page of the level's benefits. */
const vipFields = (record: RawRecord) => ({
  ...presentTextsOf(record, 'name', 'name_en', 'icon', 'big_icon', 'vip_url'),
  ...presentNumbersOf(record, 'exp', 'next_exp', 'exp_to_next'),
})

export type VipInfo = NonNullable<ReturnType<typeof normalizeVipInfo>>
export function normalizeVipInfo(value: unknown) {
  const record = readObject(value) ?? {}
  const { nameEn, bigIcon, vipUrl, nextExp, expToNext } = record
  const vip = {
    ...{ name: '', name_en: '', icon: '', big_icon: '' },
    ...vipFields({
      ...{ name_en: nameEn, big_icon: bigIcon, vip_url: vipUrl },
      ...{ next_exp: nextExp, exp_to_next: expToNext },
    }),
    ...vipFields(record),
  }
  const id = readNumber(record.id)
  if (id === undefined || !(vip.icon || vip.big_icon)) return
  const next = readObject(record.next_vip) ?? readObject(record.nextVip)
  return { ...vip, id, next_vip: next && { ...presentNumbersOf(next, 'id'), ...vipFields(next) } }
}

/** Another user's record: what they wear may lie in the record itself or in its `appearance`. */
export function normalizeUserInfo(value: unknown): UserInfo | undefined {
  if (!isRecord(value)) return
  const appearance = readObject(value.appearance) ?? {}
  const level =
    readObject(value.level_info) ?? readObject(value.levelinfo) ?? readObject(value.levelInfo)
  const worn = (snake: string, camel: string) =>
    [value[snake], value[camel], appearance[snake], appearance[`${snake}_url`], appearance[camel]]
      .map(readPlainText)
      .find(Boolean)
  return {
    ...toUser(value),
    rank_title: normalizeRankTitle(value.rank_title ?? value.rankTitle),
    audio_url: readText(value.audio_url ?? value.audioUrl),
    avatar_frame_static: worn('avatar_frame_static', 'avatarFrameStatic'),
    avatar_frame_animated: worn('avatar_frame_animated', 'avatarFrameAnimated'),
    avatar_frame_id: worn('avatar_frame_id', 'avatarFrameId'),
    chat_bubble_id: worn('chat_bubble_id', 'chatBubbleId'),
    vip: normalizeVipInfo(value.vip ?? level?.vip),
  }
}

export const userHasClub = (user: Pick<UserInfo, 'club'> | null | undefined): boolean =>
  Boolean(user?.club?.id)

/** Ids as a list, or joined by "," already. */
export type IdList = string | readonly (number | string)[]

export const toIdCsv = (ids: IdList): string =>
  typeof ids === 'string'
    ? ids.trim()
    : ids
        .map(Number)
        .filter((id) => Number.isFinite(id) && id > 0)
        .join(',')
