import { spaced } from '@/client/core/time/spaced'
import { refreshFloatedRoom } from '@/client/voice/handoff/refreshFloatedRoom'
import { sessionHooks } from '@/client/voice/session/hooks'
import { getActiveVoiceSession } from '@/client/voice/session/state'
import { handleOrderRoomForcedLeave } from './forcedLeave'
import { setKeeperSignalHandler } from './imBridge'

interface KeptRoom {
  roomId: number
  onForcedLeave: (message: string) => Promise<void>
}

let kept: KeptRoom | undefined

/** Follows an order's room while it floats. */
export function startOrderRoomFloatingKeeper(room: KeptRoom): void {
  kept = room
  const refresh = spaced(() => refreshMembers(room.roomId), 1000)
  setKeeperSignalHandler(async (envelope) => {
    const isOwnLeave = await handleOrderRoomForcedLeave({ envelope, ...room })
    if (!isOwnLeave) await refresh()
  })
  void refreshMembers(room.roomId)
}

export function stopOrderRoomFloatingKeeper(): void {
  kept = undefined
  setKeeperSignalHandler()
}

sessionHooks.orderRoomKeeper = {
  stop: stopOrderRoomFloatingKeeper,
  refresh: () => void (kept && refreshMembers(kept.roomId)),
}

const refreshMembers = (roomId: number) =>
  refreshFloatedRoom(
    roomId,
    () => kept?.roomId === roomId && getActiveVoiceSession()?.target.roomId === roomId,
  )
