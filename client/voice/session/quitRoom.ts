import { quitVoiceRoom } from '@/client/core/api/voice'
import { onceOnline } from '@/client/core/http/onceOnline'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { logger } from './log'
import { getCurrentVoiceRoomSession } from './state'

/** Engine and server know one room at a time, so nobody joins until the entry before is undone. */
export const inTurn = createSerialQueue()

/** Of each room: a leave that was tried several times is repeated once, after the last of them. */
const lastTries = new Map<number, object>()

/**
 * Tells the server that the user is out of a room, or they would sit there for everybody else; where
 * there is no line, once more when it's back. Never fails.
 */
export async function quitRoom(roomId: number, stage: string, timeout = 6000): Promise<void> {
  const own = {}
  lastTries.set(roomId, own)
  try {
    await quitVoiceRoom({ room_id: roomId }, { silent: true, timeout })
  } catch (failure) {
    logger.warn('离开语音房业务接口失败', { stage, error: String(failure) })
    onceOnline(failure, () => lastTries.get(roomId) === own && leaveUnheldRoom(roomId))
  }
}

/** Whoever is on the way into a room waits for it: it may be the same one. Never fails. */
export const leaveUnheldRoom = (roomId: number): Promise<void> =>
  inTurn(async () => {
    const isBack = getCurrentVoiceRoomSession()?.target.roomId === roomId
    if (!isBack) await quitRoom(roomId, 'leaveUnheldRoom')
  })
