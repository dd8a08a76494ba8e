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

export interface MicSeatEntry {
  /** Empty when the server sends none. */
  uid: ServerId
  im_user_id?: string
  nickname?: string
  avatar?: string
  position?: ServerId
  role: ServerId | null
  is_dev: boolean
  member_level: ServerId | null
  avatar_frame_id: string | null
  avatar_frame_static: string | null
  avatar_frame_animated: string | null
  appearance: MemberAppearance | null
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
