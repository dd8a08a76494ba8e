import type { Ref } from 'vue'
import type { VoiceRoomInfo } from '@/client/core/api/voiceRecords'
import { pending } from '@/client/core/pending'

interface RoomInfoRefreshOptions {
  getRoomId: () => number
  /** Stays as it is when it can't be read, and without a room. */
  roomInfo: Ref<VoiceRoomInfo | null>
  reloadClubRole: () => Promise<unknown>
}

/** For signals that change what the user may do in a room. */
export const useRoomInfoRefresh = pending((_options: RoomInfoRefreshOptions) => ({
  async refreshRoomInfo(): Promise<void> {},
  async refreshSelfRoleAndRoomInfo(): Promise<void> {},
}))
