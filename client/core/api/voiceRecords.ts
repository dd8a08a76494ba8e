import { isRecord } from '@/shared/utils/isRecord'
import { plainTextsIn } from './lists'
import { fieldsOf, presentFieldsOf, type RawRecord, readObject, rowsOf } from './readers'

/** An id or a count, as the server sends it. */
export type ServerId = number | string

/** Room records keep texts and ids exactly as they were sent, but for names that came as numbers. */
export const nonBlankTextOrNone = (value: unknown): string | undefined =>
  typeof value === 'string' && value.trim() ? value : undefined

export const idOrNone = (value: unknown): ServerId | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : nonBlankTextOrNone(value)

const presentTextsOf = presentFieldsOf((value) => idOrNone(value)?.toString())
const presentIdsOf = presentFieldsOf(idOrNone)

/** What entering a room answers; it wins over the room's own description. */
export type VoiceJoinResult = ReturnType<typeof toVoiceJoinResult>
export const toVoiceJoinResult = (answer: unknown) => ({
  ...presentTextsOf(answer, 'im_group_id', 'user_id', 'user_sig'),
  ...presentIdsOf(answer, 'room_id', 'sdk_app_id'),
})

export interface VoiceRoomInfo extends VoiceJoinResult {
  room_name?: string
  /** The room's mic mode. */
  voice_mode?: string
  max_mic?: ServerId
  welcome_text?: string
  announcement?: string
  screen_share_permissions?: RawRecord
}
export const toVoiceRoomInfo = (record: RawRecord): VoiceRoomInfo => ({
  ...toVoiceJoinResult(record),
  ...presentTextsOf(record, 'room_name', 'voice_mode', 'welcome_text', 'announcement'),
  ...presentIdsOf(record, 'max_mic'),
  screen_share_permissions: readObject(record.screen_share_permissions),
})

const frameFields = ['avatar_frame_id', 'avatar_frame_static', 'avatar_frame_animated'] as const
const textsOrNullOf = fieldsOf((value) => nonBlankTextOrNone(value) ?? null)

export function staffTagsOf(record: RawRecord): string[] | undefined {
  const texts = plainTextsIn(record.staffTags ?? record.staff_tags)
  return texts.length ? texts : undefined
}

export type MemberAppearance = NonNullable<ReturnType<typeof normalizeMemberAppearance>>
export function normalizeMemberAppearance(value: unknown) {
  if (!isRecord(value)) return null
  return {
    ...textsOrNullOf(value, ...frameFields),
    ...textsOrNullOf(value, 'skin_id', 'title_id', 'chat_bubble_id', 'entrance_effect_id'),
    ...textsOrNullOf(value, 'nickname_effect_id', 'vehicle_id'),
  }
}

/** What members wear and stand for, in the room's list and on its seats. */
function memberLook(record: RawRecord) {
  const appearance = normalizeMemberAppearance(record.appearance)
  return {
    ...presentTextsOf(record, 'im_user_id', 'nickname', 'avatar'),
    is_dev: record.is_dev === true,
    member_level: idOrNone(record.member_level) ?? null,
    appearance,
    /** Their own frame, else the one of their appearance. */
    ...textsOrNullOf(appearance ?? {}, ...frameFields),
    ...presentTextsOf(record, ...frameFields),
  }
}

/**
 * `role` is 1 for a super administrator, 2 for an administrator and 4 for customer service; others
 * are members. `is_on_mic` is 1 on a mic seat.
 */
export type RoomMemberRecord = NonNullable<ReturnType<typeof normalizeRoomMember>>
export function normalizeRoomMember(record: RawRecord) {
  const uid = idOrNone(record.uid)
  if (uid === undefined) return
  const staffTags = staffTagsOf(record)
  return {
    uid,
    ...memberLook(record),
    ...presentIdsOf(record, 'role', 'is_on_mic', 'gender', 'mic_position', 'is_speaking'),
    ...presentTextsOf(record, 'join_time'),
    ...(staffTags && { staffTags }),
  }
}

export type MicSeatEntry = ReturnType<typeof toMicSeat>
const toMicSeat = (record: RawRecord) => ({
  /** Empty when the server sends none. */
  uid: idOrNone(record.uid) ?? '',
  ...memberLook(record),
  role: idOrNone(record.role) ?? null,
  ...presentIdsOf(record, 'position', 'muted_status'),
  ...presentTextsOf(record, 'join_mic_time', 'muted_until'),
})

/** Of the user: `self_on_mic` 1 sits on a seat, `self_in_queue` 1 waits for one. */
export type MicState = ReturnType<typeof normalizeMicState>
export function normalizeMicState(value: unknown) {
  const record = readObject(value) ?? {}
  return {
    ...presentTextsOf(record, 'mode'),
    ...presentIdsOf(record, 'max_mic', 'self_on_mic', 'self_in_queue', 'self_queue_position'),
    on_mic: rowsOf(record.on_mic, toMicSeat),
  }
}

/** Somebody who waits for a mic seat; the server may send no more than an id. */
export type MicApplyEntry = NonNullable<ReturnType<typeof normalizeMicApplyEntry>>
export function normalizeMicApplyEntry(value: unknown) {
  const record = readObject(value) ?? { uid: value }
  const uid = idOrNone(record.uid) ?? idOrNone(record.user_id) ?? idOrNone(record.target_uid)
  if (uid === undefined) return
  const { name: nickname, created_at: apply_time } = record
  return {
    uid,
    ...presentTextsOf({ nickname, apply_time }, 'nickname', 'apply_time'),
    ...presentTextsOf(record, 'im_user_id', 'nickname', 'avatar', 'apply_time'),
    ...(isRecord(value) && { member_level: idOrNone(record.member_level) ?? null }),
  }
}

/** Who decides about the mic seats: nobody, or the room's host. */
export const MicMode = { FREE: 'free', HOST: 'host' } as const
export type MicMode = (typeof MicMode)[keyof typeof MicMode]

export function normalizeMicMode(mode: unknown): MicMode {
  const text = nonBlankTextOrNone(mode)?.trim()
  return text === 'host' || text === 'chairman' ? MicMode.HOST : MicMode.FREE
}

export const isHostMicMode = (mode: unknown): boolean => normalizeMicMode(mode) === MicMode.HOST

/** The numbers by which `setMicMode` knows the modes. */
export const micModeToApi = (mode: unknown): 2 | 3 => (mode === MicMode.HOST ? 3 : 2)
