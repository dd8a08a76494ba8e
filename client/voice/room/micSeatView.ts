import type { RoomMemberView } from '@/client/im/model/chatTypes'

/** A mic seat as the stage shows it. */
export interface MicSeatView {
  index: number
  /** Absent: the seat is free. */
  member?: RoomMemberView
  speaking: boolean
  micMuted: boolean
  speakerMuted: boolean
  /** The user has stopped listening to the member. */
  localPlaybackMuted: boolean
  localPlaybackVolume: number
}
