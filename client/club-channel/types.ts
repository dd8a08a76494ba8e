import type { RoomMemberView } from '@/client/im/model/chatTypes'

export type { MicSeatView } from '@/client/voice/room/micSeatView'
export type { RemotePlaybackState as MemberPlaybackState } from '@/client/voice/room/useRemotePlayback'

/** What the user may do with a member of the room. */
export interface MemberCapabilities {
  /** The member is the user. */
  self: boolean
  inviteToMic: boolean
  moveOffMic: boolean
  /** To make them an administrator, or none any more. */
  manageRole: boolean
  kickFromRoom: boolean
  setCustomerService: boolean
  csPlaceOrder: boolean
  moveToChannel: boolean
}

/** How every place that shows members asks for something to be done with one. */
export type ClubMemberAction = { member: RoomMemberView } & (
  | {
      type:
        | 'mention'
        | 'privateMessage'
        | 'viewProfile'
        | 'inviteToMic'
        | 'moveOffMic'
        | 'kickRoom'
        | 'report'
        | 'csPlaceOrder'
        | 'moveToChannel'
        | 'toggleLocalMute'
    }
  /** 2 administrator, 4 customer service, 0 neither any more. */
  | { type: 'setRole'; role: 0 | 2 | 4 }
  /** 0 to 100. */
  | { type: 'updateLocalVolume'; volume: number }
)

/** What the room's chat column shows. */
export type ChatTabMode = 'chat' | 'gift-log'
