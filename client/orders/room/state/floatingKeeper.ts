import { createLogger } from '@/client/core/log/logger'
import { refreshFloatedRoom } from '@/client/voice/handoff/refreshFloatedRoom'
import { sessionHooks } from '@/client/voice/session/hooks'
import { getActiveVoiceSession } from '@/client/voice/session/state'
import { errorText } from '@/shared/utils/errorText'
import { handleOrderRoomForcedLeave } from './forcedLeave'
import { setKeeperSignalHandler } from './imBridge'

interface KeptRoom {
  roomId: number
  onForcedLeave: (message: string) => Promise<void>
}

const logger = createLogger('订单房浮窗IM')
let kept: KeptRoom | undefined

/** Follows an order's room while it floats. */
export function startOrderRoomFloatingKeeper(room: KeptRoom): void {
  kept = room
  const { roomId } = room
  setKeeperSignalHandler(async (envelope) => {
    const isOwnLeave = await handleOrderRoomForcedLeave({ envelope, ...room })
    if (!isOwnLeave) await refreshOrderRoomFloatingMembers(roomId)
  })
  void refreshOrderRoomFloatingMembers(roomId)
}

export function stopOrderRoomFloatingKeeper(): void {
  kept = undefined
  setKeeperSignalHandler()
}

sessionHooks.orderRoomKeeper = {
  stop: stopOrderRoomFloatingKeeper,
  refresh: () => void (kept && refreshOrderRoomFloatingMembers(kept.roomId)),
}

export async function refreshOrderRoomFloatingMembers(roomId: number): Promise<void> {
  const isKept = () => kept?.roomId === roomId && getActiveVoiceSession()?.target.roomId === roomId
  try {
    await refreshFloatedRoom(roomId, isKept)
  } catch (failure) {
    logger.warn('订单房浮窗麦位刷新失败', { roomId, error: errorText(failure) })
  }
}
