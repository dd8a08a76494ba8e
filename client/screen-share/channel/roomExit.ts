import { watch } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { stopScreenShareForLeave, tellShareOver } from '@/client/voice/handoff/screenShareExit'
import { getCurrentVoiceRoomSession } from '@/client/voice/session/state'
import type { useShareLease } from './lease'
import type { useOwnShare } from './ownShare'
import { logger, type ShareState } from './state'
import type { useShareSubmit } from './submit'

interface RoomExitNeeds {
  leases: ReturnType<typeof useShareLease>
  submits: ReturnType<typeof useShareSubmit>
  own: ReturnType<typeof useOwnShare>
  stopViewing: () => Promise<void>
  refreshActiveShares: () => Promise<void>
  /** The room's shares, who watches them, and the warnings about them. */
  resetShareState: () => void
}

const ignore = () => undefined

/** No share outlives its voice room. */
export function useShareRoomExit(state: ShareState, needs: RoomExitNeeds) {
  const { currentViewUserId, localSessionId, roomInfo, screenShare } = state
  const { leases, own, submits, stopViewing } = needs

  /** Before the page leaves its voice room, or goes to another. */
  async function teardownForRoomExit(): Promise<void> {
    submits.giveUpSubmit()
    if (currentViewUserId.value || screenShare.viewOpen.value) void stopViewing()
    await stopScreenShareForLeave()
    forgetRoom()
  }

  function forgetRoom(): void {
    submits.giveUpSubmit()
    leases.dropLease()
    localSessionId.value = null
    needs.resetShareState()
  }

  /** The page shows another voice room, and nobody has ended the share in the last one. */
  async function releaseShareForRoomChange(): Promise<void> {
    const room = own.ownRoom()
    if (room) leases.buryRoom(room)
    if (currentViewUserId.value) void stopViewing()
    forgetRoom()
    void needs.refreshActiveShares()
    await own.stopSilently('left_room')
    await getAppBridge()?.trtc.releaseScreenShareRoom().catch(ignore)
    if (room) await tellShareOver(room)
  }

  // On the way from one room to the next the page holds none for a while.
  let lastRoomId: unknown
  watch(
    () => roomInfo.value?.room_id,
    (roomId) => {
      if (!roomId && getCurrentVoiceRoomSession()) {
        logger.info('语音会话托管存活中离页：屏享保持小窗模式，不关闭房间')
        return
      }
      if (!roomId) forgetRoom()
      else if (lastRoomId && lastRoomId !== roomId) void releaseShareForRoomChange()
      lastRoomId = roomId
    },
  )

  return { teardownForRoomExit }
}
