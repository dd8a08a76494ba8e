import { reactive } from 'vue'
import { pending } from '@/client/core/pending'
import type { RoomMemberView } from '@/client/im/model/chatTypes'

export interface RemotePlaybackState {
  /** By which the realtime engine knows the member. */
  userId: string
  /** 0 to 100. */
  volume: number
  muted: boolean
  pending: boolean
  error?: string
}

/** How loud the user hears each member. Changes that the engine refuses are taken back. */
export const useRemotePlayback = pending((_options: { onError: (message: string) => void }) => ({
  /** By `userId`. */
  states: reactive(new Map<string, RemotePlaybackState>()),
  getState: (_member: RoomMemberView): RemotePlaybackState => ({
    userId: '',
    volume: 100,
    muted: false,
    pending: false,
  }),
  setVolume: async (_member: RoomMemberView, _volume: number): Promise<boolean> => false,
  toggleMuted: async (_member: RoomMemberView): Promise<boolean> => false,
  /** For another room. */
  reset(): void {},
}))
