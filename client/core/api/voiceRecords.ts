import { isRecord } from '@/shared/utils/isRecord'

/** An id or a count, as the server sends it. */
export type ServerId = number | string

/** The answer of "/voice/roomInfo". */
export interface VoiceRoomInfo {
  room_id?: ServerId
  room_name?: string
  /** The room's mic mode. */
  voice_mode?: string
  max_mic?: ServerId
  im_group_id?: string
  user_id?: string
  sdk_app_id?: ServerId
  user_sig?: string
  welcome_text?: string
  announcement?: string
  screen_share_permissions?: { can_screen_share?: unknown }
  [field: string]: unknown
}

/** The answer of "/voice/joinRoom"; what it holds wins over the room's own description. */
export interface VoiceJoinResult {
  room_id?: ServerId
  im_group_id?: string
  user_id?: string
  sdk_app_id?: ServerId
  user_sig?: string
  [field: string]: unknown
}

export interface MemberAppearance {
  skin_id: string | null
  avatar_frame_id: string | null
  avatar_frame_static: string | null
  avatar_frame_animated: string | null
  title_id: string | null
  chat_bubble_id: string | null
  entrance_effect_id: string | null
  nickname_effect_id: string | null
  vehicle_id: string | null
}

/** What members wear and stand for, in the room's list and on its seats. */
interface MemberLook {
  im_user_id?: string
  nickname?: string
  avatar?: string
  is_dev: boolean
  member_level: ServerId | null
  /** Their own frame, else the one of their appearance. */
  avatar_frame_id: string | null
  avatar_frame_static: string | null
  avatar_frame_animated: string | null
  appearance: MemberAppearance | null
}

export interface RoomMemberRecord extends MemberLook {
  uid: ServerId
  /** 1 super administrator, 2 administrator, 4 customer service; others are members. */
  role?: ServerId
  join_time?: string
  /** 1: sits on a mic seat. */
  is_on_mic?: ServerId
  gender?: ServerId
  mic_position?: ServerId
  staffTags?: string[]
  is_speaking?: ServerId
}

export interface MicSeatEntry extends MemberLook {
  /** Empty when the server sends none. */
  uid: ServerId
  position?: ServerId
  role: ServerId | null
  join_mic_time?: string
  muted_status?: ServerId
  muted_until?: string
}

export interface MicState {
  mode?: string
  max_mic?: ServerId
  on_mic: MicSeatEntry[]
  /** 1: the user sits on a seat. */
  self_on_mic?: ServerId
  /** 1: the user waits for one. */
  self_in_queue?: ServerId
  self_queue_position?: ServerId
}

/** Somebody who waits for a mic seat. */
export interface MicApplyEntry {
  uid: ServerId
  im_user_id?: string
  nickname?: string
  avatar?: string
  apply_time?: string
  member_level?: ServerId | null
}

type RawRecord = Record<string, unknown>

/** Room records keep texts and ids exactly as they were sent. */
export const nonBlankTextOrNone = (value: unknown): string | undefined =>
  typeof value === 'string' && value.trim() ? value : undefined

export const idOrNone = (value: unknown): ServerId | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : nonBlankTextOrNone(value)

export function staffTagsOf(record: RawRecord): string[] | undefined {
  const tags = record.staffTags ?? record.staff_tags
  if (!Array.isArray(tags)) return
  const texts = tags
    .map((tag) => nonBlankTextOrNone(tag)?.trim())
    .filter((tag) => tag !== undefined)
  return texts.length ? texts : undefined
}

export function normalizeMemberAppearance(value: unknown): MemberAppearance | null {
  if (!isRecord(value)) return null
  const part = (name: keyof MemberAppearance) => nonBlankTextOrNone(value[name]) ?? null
  return {
    skin_id: part('skin_id'),
    avatar_frame_id: part('avatar_frame_id'),
    avatar_frame_static: part('avatar_frame_static'),
    avatar_frame_animated: part('avatar_frame_animated'),
    title_id: part('title_id'),
    chat_bubble_id: part('chat_bubble_id'),
    entrance_effect_id: part('entrance_effect_id'),
    nickname_effect_id: part('nickname_effect_id'),
    vehicle_id: part('vehicle_id'),
  }
}

function memberLook(record: RawRecord): MemberLook {
  const appearance = normalizeMemberAppearance(record.appearance)
  const frame = (part: 'avatar_frame_id' | 'avatar_frame_static' | 'avatar_frame_animated') =>
    nonBlankTextOrNone(record[part]) ?? appearance?.[part] ?? null
  return {
    im_user_id: nonBlankTextOrNone(record.im_user_id),
    nickname: nonBlankTextOrNone(record.nickname),
    avatar: nonBlankTextOrNone(record.avatar),
    is_dev: record.is_dev === true,
    member_level: idOrNone(record.member_level) ?? null,
    avatar_frame_id: frame('avatar_frame_id'),
    avatar_frame_static: frame('avatar_frame_static'),
    avatar_frame_animated: frame('avatar_frame_animated'),
    appearance,
  }
}

export function normalizeRoomMember(value: unknown): RoomMemberRecord | undefined {
  if (!isRecord(value)) return
  const uid = idOrNone(value.uid)
  if (uid === undefined) return
  return {
    uid,
    ...memberLook(value),
    role: idOrNone(value.role),
    join_time: nonBlankTextOrNone(value.join_time),
    is_on_mic: idOrNone(value.is_on_mic),
    gender: idOrNone(value.gender),
    mic_position: idOrNone(value.mic_position),
    staffTags: staffTagsOf(value),
    is_speaking: idOrNone(value.is_speaking),
  }
}

const normalizeMicSeat = (record: RawRecord): MicSeatEntry => ({
  uid: idOrNone(record.uid) ?? '',
  ...memberLook(record),
  position: idOrNone(record.position),
  role: idOrNone(record.role) ?? null,
  join_mic_time: nonBlankTextOrNone(record.join_mic_time),
  muted_status: idOrNone(record.muted_status),
  muted_until: nonBlankTextOrNone(record.muted_until),
})

export function normalizeMicState(value: unknown): MicState {
  if (!isRecord(value)) return { on_mic: [] }
  return {
    mode: typeof value.mode === 'string' ? value.mode : undefined,
    max_mic: idOrNone(value.max_mic),
    on_mic: Array.isArray(value.on_mic) ? value.on_mic.filter(isRecord).map(normalizeMicSeat) : [],
    self_on_mic: idOrNone(value.self_on_mic),
    self_in_queue: idOrNone(value.self_in_queue),
    self_queue_position: idOrNone(value.self_queue_position),
  }
}

/** The server may send no more than an id. */
export function normalizeMicApplyEntry(value: unknown): MicApplyEntry | undefined {
  if (!isRecord(value)) {
    const uid = idOrNone(value)
    return uid === undefined ? undefined : { uid }
  }
  const uid = idOrNone(value.uid) ?? idOrNone(value.user_id) ?? idOrNone(value.target_uid)
  if (uid === undefined) return
  return {
    uid,
    im_user_id: nonBlankTextOrNone(value.im_user_id),
    nickname: nonBlankTextOrNone(value.nickname) ?? nonBlankTextOrNone(value.name),
    avatar: nonBlankTextOrNone(value.avatar),
    apply_time: nonBlankTextOrNone(value.apply_time) ?? nonBlankTextOrNone(value.created_at),
    member_level: idOrNone(value.member_level) ?? null,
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
