import { isRecord } from '@/shared/utils/isRecord'
import {
  numberOf,
  numbersOf,
  presentNumbersOf,
  type RawRecord,
  readNumber,
  readText,
  rowsOf,
  textsOf,
  trimmedText,
} from './readers'

const nicknameOf = (record: RawRecord, uid: number) => trimmedText(record.nickname) || `用户 ${uid}`

/** A present `request_id` holds, even when it is 0. */
export function requestIdOf(record: { request_id?: unknown; id?: unknown }): number {
  return Math.max(0, numberOf(record.request_id ?? record.id))
}

export type TalentService = NonNullable<ReturnType<typeof toTalentService>>
export function toTalentService(record: RawRecord) {
  const id = numberOf(record.id)
  if (id <= 0) return
  return {
    id,
    ...textsOf(record, 'name'),
    ...numbersOf(record, 'club_service_id', 'price', 'sort', 'order_count', 'good_rate'),
    ...numbersOf(record, 'base_price', 'float_up_percent', 'float_down_percent'),
    ...numbersOf(record, 'min_price', 'max_price'),
    price_type: numberOf(record.price_type, 1),
    /** 1 shown, 2 hidden. */
    is_show: numberOf(record.is_show, 1),
    /** 1 accepting orders, 2 not. */
    is_accept: numberOf(record.is_accept, 1),
    price_editable: Boolean(record.price_editable),
  }
}

export type TalentSkillLevel = ReturnType<typeof toSkillLevel>
const toSkillLevel = (record: RawRecord) => ({
  ...numbersOf(record, 'level_id'),
  ...textsOf(record, 'skill_level'),
  services: rowsOf(record.services, toTalentService),
})

export type TalentSkillMode = ReturnType<typeof toSkillMode>
const toSkillMode = (record: RawRecord) => ({
  ...numbersOf(record, 'mode_id'),
  ...textsOf(record, 'name'),
  list: rowsOf(record.list, toSkillLevel),
})

export type TalentSkillGame = NonNullable<ReturnType<typeof toTalentSkillGame>>
export function toTalentSkillGame(record: unknown) {
  if (!isRecord(record) || !readText(record.game_name)) return
  return {
    ...numbersOf(record, 'game_id'),
    ...textsOf(record, 'game_name', 'game_icon'),
    list: rowsOf(record.list, toSkillMode),
  }
}

export type TalentListItem = NonNullable<ReturnType<typeof toTalentListItem>>
export function toTalentListItem(record: unknown) {
  if (!isRecord(record)) return
  const uid = numberOf(record.uid)
  if (uid <= 0) return
  return {
    uid,
    nickname: nicknameOf(record, uid),
    gender: readNumber(record.gender) ?? null,
    ...numbersOf(record, 'id'),
    ...textsOf(record, 'avatar', 'signature', 'club_name', 'status_name', 'game_categories'),
    ...presentNumbersOf(record, 'club_id', 'fans_count', 'order_count', 'good_rate'),
    ...presentNumbersOf(record, 'is_follow', 'price', 'status', 'my_order_count'),
  }
}

export type GrabRequest = NonNullable<ReturnType<typeof toGrabRequest>>
/** A customer's open request, as the talents who may take it see it. */
export function toGrabRequest(record: unknown) {
  if (!isRecord(record)) return
  const request_id = requestIdOf(record)
  if (!request_id) return
  const buyerText = (name: 'nickname' | 'avatar') =>
    trimmedText(record[name]) ||
    trimmedText(record[`user_${name}`]) ||
    trimmedText(record[`buyer_${name}`])
  return {
    request_id,
    nickname: buyerText('nickname'),
    avatar: buyerText('avatar'),
    ...numbersOf(record, 'uid', 'club_id', 'game_id', 'service_id', 'club_service_id'),
    ...numbersOf(record, 'mode_id', 'level_id', 'price', 'talent_gender', 'add_price', 'cs_uid'),
    ...numbersOf(record, 'need_audio', 'audio_room_id'),
    ...textsOf(record, 'im_user_id', 'game_name', 'game_icon', 'service_name', 'mode_name'),
    ...textsOf(record, 'level_name', 'remark', 'expire_at', 'created_at'),
    price_type: numberOf(record.price_type, 1),
    companion_type: numberOf(record.companion_type, 1),
    quantity: numberOf(record.quantity, 1),
    /** 1: the signed-in talent has taken it. */
    grab_status: numberOf(record.grab_status) === 1 ? 1 : 0,
  }
}

export type RequestBuyer = ReturnType<typeof toRequestBuyer>
const toRequestBuyer = (buyer: unknown) => {
  const record = isRecord(buyer) ? buyer : {}
  return { ...numbersOf(record, 'uid'), ...textsOf(record, 'custom_id', 'nickname', 'avatar') }
}

export type TalentRequest = NonNullable<ReturnType<typeof toTalentRequest>>
/** A request that is still open, as its customer and customer service see it. */
export function toTalentRequest(record: unknown) {
  if (!isRecord(record)) return
  const id = numberOf(record.id ?? record.request_id)
  if (id <= 0) return
  return {
    id,
    ...numbersOf(record, 'uid', 'club_id', 'game_id', 'level_id', 'service_id', 'club_service_id'),
    ...numbersOf(record, 'talent_gender', 'add_price', 'total_price', 'status', 'cs_uid'),
    ...numbersOf(record, 'unit_price', 'coupon_id', 'need_audio', 'audio_room_id'),
    ...textsOf(record, 'game_name', 'service_name', 'remark', 'status_name', 'expire_at'),
    ...textsOf(record, 'cs_nickname', 'transfer_from_order_no', 'created_at', 'updated_at'),
    companion_type: numberOf(record.companion_type, 1),
    companion_count: numberOf(record.companion_count, 1),
    quantity: numberOf(record.quantity, 1),
    /** Those who took the request, as the server sends them. */
    talents: Array.isArray(record.talents) ? (record.talents as unknown[]) : [],
    buyer: toRequestBuyer(record.buyer),
  }
}

export interface TalentCategory {
  id: number
  name: string
  icon?: string
}

export function toTalentCategory(record: unknown): TalentCategory | undefined {
  if (!isRecord(record)) return
  const id = numberOf(record.id)
  const name = readText(record.name)
  const icon = readText(record.icon)
  return id > 0 && name ? { id, name, ...(icon && { icon }) } : undefined
}

export type Teammate = NonNullable<ReturnType<typeof toTeammate>>
export function toTeammate(record: unknown) {
  if (!isRecord(record)) return
  const talent_uid = numberOf(record.talent_uid)
  if (talent_uid <= 0) return
  const status_name = readText(record.status_name)
  const club_name = readText(record.club_name)
  return {
    talent_uid,
    nickname: nicknameOf(record, talent_uid),
    ...numbersOf(record, 'relation_id', 'talent_id', 'gender', 'age', 'online_status'),
    ...textsOf(record, 'custom_id', 'im_user_id', 'avatar', 'signature', 'online_status_name'),
    ...textsOf(record, 'relation_created_at'),
    ...presentNumbersOf(record, 'status', 'club_id', 'order_count', 'good_rate', 'fans_count'),
    ...presentNumbersOf(record, 'price', 'is_follow', 'my_order_count'),
    /** `is_mutual` 1: both sides have asked for it. */
    ...presentNumbersOf(record, 'is_mutual', 'relation_status'),
    ...(status_name && { status_name }),
    ...(club_name && { club_name }),
    /** 1: takes orders together with the user; 2: doesn't. */
    is_cooperate: numberOf(record.is_cooperate) === 1 ? 1 : 2,
  }
}

/** One entry for each talent; a mutual relation wins over a one-sided one. */
export function dedupeTeammates(teammates: readonly Teammate[]): Teammate[] {
  const kept = new Map<number, Teammate>()
  for (const mate of teammates) {
    const earlier = kept.get(mate.talent_uid)
    if (!earlier || (earlier.is_mutual !== 1 && mate.is_mutual === 1)) {
      kept.set(mate.talent_uid, mate)
    }
  }
  return [...kept.values()]
}

export type ServiceTalent = NonNullable<ReturnType<typeof toServiceTalent>>
/** A talent who offers a certain service. */
export function toServiceTalent(record: unknown) {
  if (!isRecord(record)) return
  const uid = numberOf(record.uid)
  if (uid <= 0) return
  const price = readNumber(record.price)
  return {
    uid,
    nickname: nicknameOf(record, uid),
    ...numbersOf(record, 'talent_id', 'gender', 'order_count', 'good_rate', 'online_status'),
    ...textsOf(record, 'im_user_id', 'avatar'),
    ...(price !== undefined && price >= 0 && { price }),
  }
}

export type TalentReview = NonNullable<ReturnType<typeof toTalentReview>>
export function toTalentReview(record: unknown) {
  if (!isRecord(record)) return
  const id = numberOf(record.id)
  if (id <= 0) return
  const photos: unknown[] = Array.isArray(record.photos) ? record.photos : []
  return {
    id,
    nickname: trimmedText(record.nickname) || '用户',
    ...numbersOf(record, 'order_type', 'uid', 'target_id', 'service_id', 'star', 'club_id'),
    ...textsOf(record, 'order_no', 'content', 'created_at', 'updated_at', 'avatar'),
    photos: photos.map(trimmedText).filter(Boolean),
    avatar_frame_static: readText(record.avatar_frame_static) ?? null,
    avatar_frame_animated: readText(record.avatar_frame_animated) ?? null,
  }
}

export type CreateRequestResult = ReturnType<typeof toCreateRequestResult>
export function toCreateRequestResult(answer: unknown) {
  const record = isRecord(answer) ? answer : {}
  return {
    request_id: requestIdOf(record),
    ...textsOf(record, 'expire_at'),
    ...numbersOf(record, 'need_audio', 'audio_room_id'),
  }
}

export interface TalentGameMode {
  mode_id: number
  level_weight?: number
  club_service_ids?: number[]
}

/** A game that a talent plays, as the server sends it. */
export interface TalentGame {
  game_id: number
  game_name: string
  list: TalentGameMode[]
}

export const isTalentGame = (game: unknown): game is TalentGame =>
  isRecord(game) && readText(game.game_name) !== undefined && Array.isArray(game.list)
