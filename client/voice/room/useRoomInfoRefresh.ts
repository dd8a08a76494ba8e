import type { Ref } from 'vue'
import { getVoiceRoomInfo } from '@/client/core/api/voice'
import type { VoiceRoomInfo } from '@/client/core/api/voiceRecords'
import { latestOnly } from '@/client/core/http/latestOnly'

interface RoomInfoRefreshOptions {
  getRoomId: () => number
  /** Stays as it is when it can't be read, and without a room. */
  roomInfo: Ref<VoiceRoomInfo | null>
  reloadClubRole: () => Promise<unknown>
}

/** For signals that change what the user may do in a room. */
export function useRoomInfoRefresh({
  getRoomId,
  roomInfo,
  reloadClubRole,
}: RoomInfoRefreshOptions) {
  const latest = latestOnly()

  async function refreshRoomInfo(): Promise<void> {
    const roomId = getRoomId()
    if (!roomId || !roomInfo.value) return
    const request = getVoiceRoomInfo({ room_id: roomId }, { silent: true })
    const info = await latest(request, refreshRoomInfo).catch(() => undefined)
    const isStillThere = getRoomId() === roomId && roomInfo.value
    if (info && isStillThere) roomInfo.value = info
  }

  return {
    refreshRoomInfo,
    refreshSelfRoleAndRoomInfo: () => Promise.all([reloadClubRole(), refreshRoomInfo()]),
  }
}
